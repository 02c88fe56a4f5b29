/*
 * Puts the films of farms and the videos of villages into one feed and answers for both in the
 * same words. videoFeed() joins and sorts the two kinds, isArticle() tells them apart again, and
 * filmRecord() picks the matching record for each. Likes, follows and comments of a village's
 * video are looked up by type and id in the lists that articles use too.
 */
import { followersOf, follow, isFollowed, unfollow } from '../account/follows.ts'
import { find, onePage, signedIn, sparse, type Domain, type User, type World } from '../domain.ts'
import { subscribes, subscription, type VillageVideo } from '../villages/villages.ts'
import { articleRecord, articlesFor, isFilm, newestFirst, type Film } from './articles.ts'
import { commentsOn } from './comments.ts'
import { isLiked, likesOf } from './likes.ts'

export const isArticle = (video: Film | VillageVideo): video is Film => 'article_id' in video

/** All videos of farms and villages in one order, the newest first: a card tells its video by the place in it. */
export const videoFeed = (world: World, me?: User, create_id?: unknown) =>
  [...articlesFor(world, me, create_id).filter(isFilm), ...world.villageVideos].sort(newestFirst)

/** A village's video in the words of the video feed, and in the village's own. */
export function villageVideoRecord(world: World, video: VillageVideo, me?: User) {
  const village = find(world.villages, 'id', video.village_id)
  // Number() turns the yes or no into 1 or 0. The same value is given again below as
  // is_follow_farm, so a reader of the feed finds it under the farm's name as well.
  const is_follow_village = Number(subscribes(world, me?.user_id, village.id))
  return {
    ...video,
    videoType: 2,
    create_id: village.id,
    tittle: video.title,
    content: video.description,
    header: video.cover,
    image: video.cover,
    view: video.views_count,
    author: village.name,
    author_header: village.first_image.url,
    is_follow_village,
    is_follow_farm: is_follow_village,
    like: likesOf(world, 9, video.id).length,
    is_like: Number(isLiked(world, me?.user_id, 9, video.id)),
    follow: followersOf(world, 9, video.id).length,
    is_follow: Number(isFollowed(world, me?.user_id, 9, video.id)),
    comment: commentsOn(world, 10, video.id).length,
    share: video.share_count,
    status: 1,
    village: { id: village.id, name: village.name, first_image: village.first_image, manifesto: village.manifesto },
  }
}

/**
 * Shared by both kinds of record, so a count added here must exist in both.
 */
const counts = ['view', 'like', 'is_like', 'follow', 'is_follow', 'comment', 'share'] as const
const filmRecord = (world: World, video: Film | VillageVideo, me?: User) =>
  isArticle(video)
    ? sparse(articleRecord(world, video, me), ...counts)
    : sparse(villageVideoRecord(world, video, me), ...counts)

export const videos: Domain = {
  services: {
    '/api/bodyContent cate_id=2': ({ world, me, body }) => {
      // Village videos pass only when neither farm_id nor create_id is asked for. With create_id
      // 1002 just the films of that author remain.
      const isOf = (video: Film | VillageVideo) =>
        (!body.farm_id || (isArticle(video) && video.farm_id === Number(body.farm_id))) &&
        (!body.create_id || (isArticle(video) && video.create_id === Number(body.create_id)))
      // create_id also goes to articlesFor(), not only to the filter: the choice of visible
      // articles may depend on whose list is asked for.
      const wanted = videoFeed(world, me, body.create_id).filter(isOf)
      return { list: onePage(wanted, body).map((video) => filmRecord(world, video, me)) }
    },
    '/api/ma/village/videoList': ({ world, me, body }) => {
      // filter() gives a new array, so sorting it doesn't reorder world.villageVideos.
      const own = world.villageVideos.filter(({ village_id }) => village_id === Number(body.village_id))
      return onePage(own.sort(newestFirst), body).map((video) =>
        sparse(villageVideoRecord(world, video, me), ...counts),
      )
    },

    '/api/detailContent type=3': ({ world, me, body }) => {
      const video = find(world.articles, 'article_id', body.object_id)
      // Counted before the record is made, so the answer already includes this viewing.
      video.view++
      return { data: articleRecord(world, video, me) }
    },
    '/api/ma/village/videoDetail': ({ world, me, body }) => {
      const video = find(world.villageVideos, 'id', body.video_id)
      video.views_count++
      return villageVideoRecord(world, video, me)
    },
    '/api/shearAddNew': ({ world, body }) => {
      find(world.villageVideos, 'id', body.object_id).share_count++
    },

    '/api/ma/village/followAdd': signedIn(({ world, me, body }) =>
      follow(world, me.user_id, subscription, find(world.villages, 'id', body.village_id).id),
    ),
    '/api/ma/village/followDel': signedIn(({ world, me, body }) =>
      unfollow(world, me.user_id, subscription, Number(body.village_id)),
    ),
  },
}
