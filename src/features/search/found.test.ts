/*
 * Pins two pure helpers with tables: how a text is cut around a search word, and which number
 * places a video in its feed.
 */
import { expect, it } from 'vitest'
import { highlightKeyword, videoPlace } from './found'

// Pieces at odd places are the hits, so a hit at either end leaves an empty piece beside it.
it.each([
  ['稻花香大米', '米', ['稻花香大', '米', '']],
  ['Vitamin C, c', 'c', ['Vitamin ', 'C', ', ', 'c', '']],
  ['5.0kg 520', '5.0', ['', '5.0', 'kg 520']],
  ['a(b', '(', ['a', '(', 'b']],
  ['<b>米</b>', '米', ['<b>', '米', '</b>']],
  ['🍚米饭', '🍚', ['', '🍚', '米饭']],
  ['稻花香大米', '', ['稻花香大米']],
  [undefined, '米', ['']],
])('marks in %j where %j stands', (text, word, pieces) => expect(highlightKeyword(text, word)).toEqual(pieces))

it.each([
  ['a village video', { village_id: 3, videoType: 2, postion: 7 }, 7],
  ['the first of all videos', { videoType: 1, position: 0 }, 0],
  ['a post', { article_id: 5 }, undefined],
])('finds the place of %s', (_, item, place) => expect(videoPlace(item)).toBe(place))
