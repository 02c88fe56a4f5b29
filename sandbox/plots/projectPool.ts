/*
 * Lets farms browse the projects that others offer, sell them as agents, or invest in their plots.
 * What can be joined is searched among offered projects, which are on sale and have a
 * resources_id; leaving searches all projects, so it still works after a project has ended or been
 * taken down. Agencies are plain pairs of farm and project in the world, while investments are
 * left to invest and endInvestment.
 */
import { find, onePage, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { ownFarm } from '../farm/farms.ts'
import { endInvestment, invest, investmentsOf } from './investments.ts'
import { projectRecord, projectsOnSale, type Project } from './projects.ts'

/** What farms offer other farms: to sell for them, or to invest in. */
export const offeredProjects = (world: World) => projectsOnSale(world).filter(({ resources_id }) => resources_id)

const isAgency =
  (farm_id: number, { project_id }: Pick<Project, 'project_id'>) =>
  (one: World['agencies'][number]) =>
    one.farm_id === farm_id && one.project_id === project_id

function applyForAgency(world: World, me: User, project_id: unknown) {
  const farm_id = ownFarm(world, me)
  // A project that isn't offered is refused here, before its owner or its commission is looked at.
  const project = find(offeredProjects(world), 'project_id', project_id, '该项目已下架')
  if (project.farm_id === farm_id) throw refuse(400, '不能代理自己农场的项目')
  if (!project.agent) throw refuse(400, '该项目不接受代理')
  // Applying twice succeeds without adding a second pair.
  if (!world.agencies.some(isAgency(farm_id, project))) world.agencies.push({ farm_id, project_id: project.project_id })
}

export const projectPool: Domain = {
  services: {
    '/api/resourcesList type=2': signedIn(({ world, me, body }) => {
      const farm_id = ownFarm(world, me)
      // Filters before paging, so pages count matches only; without a key word every name matches.
      const found = offeredProjects(world).filter(({ name }) => name.includes(String(body.key_word ?? '')))
      return {
        list: onePage(found, body).map((project) => ({
          ...projectRecord(world, project, me),
          agent: project.agent,
          invest: project.invest,
          resources_id: project.resources_id,
          is_self: project.farm_id === farm_id,
          is_agent: world.agencies.some(isAgency(farm_id, project)),
          is_subscribe: investmentsOf(world, me.user_id, project.project_id).length > 0,
        })),
      }
    }),
    '/api/projectAgentAdd': signedIn(({ world, me, body }) => applyForAgency(world, me, body.project_id)),
    '/api/projectAgentDel': signedIn(({ world, me, body }) => {
      const isGone = isAgency(ownFarm(world, me), find(world.projects, 'project_id', body.project_id))
      // Removing an agency that doesn't exist changes nothing and raises no error.
      world.agencies = world.agencies.filter((one) => !isGone(one))
    }),
    '/api/projectInvest': signedIn(({ world, me, body }) => {
      const project = find(offeredProjects(world), 'resources_id', body.resources_id, '该项目已下架')
      // The ids come as one text: "8,9" becomes "8" and "9", still strings.
      return invest(world, me, project, String(body.item_list ?? '').split(','), body.wallet)
    }),
    '/api/projectSubscribeDel': signedIn(({ world, me, body }) =>
      endInvestment(world, me, find(world.projects, 'project_id', body.project_id)),
    ),
  },
}
