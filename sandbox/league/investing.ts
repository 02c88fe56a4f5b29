/*
 * Takes an applicant from opening an application to handing it in with at least one paid
 * investment. Adding a project first puts an unpaid Investment into world.investments to keep the
 * sum, then starts a payment whose callbacks swap that hold for a paid copy or drop it. The limits
 * come from openSum and isInvestable, which are asked both when the hold is made and when the
 * money arrives. Once application.status is set, neither new investments nor late payments are
 * accepted.
 */
import { prepay } from '../account/payments.ts'
import { find, newId, now, refuse, signedIn, type Domain } from '../domain.ts'
import { beginApplication, handIn, ownApplication } from './applications.ts'
import { hasProjects, isInvestable, openSum, paidWith, wholeFarm, type Investment } from './investments.ts'

/** How long people may take to pay, in seconds. */
const timeToPay = 15 * 60

/** Joining a farm with money: an application begins, takes investments, and is handed in. */
export const investing: Domain = {
  services: {
    '/api/ally/allyApplyInvestLegalType': signedIn(({ world, body }) => {
      const farm_id = Number(body.farm_id)
      const whole = wholeFarm(world, farm_id)
      return {
        farm_project: !!whole,
        farm_sub_project: hasProjects(world, farm_id),
        extra: { project_id: whole?.project_id },
      }
    }),

    '/api/ally/allyApplyInvestSave': signedIn(({ world, me, body }) => {
      const application = beginApplication(world, me, 4, body)
      // The kind can change only until something is paid with the application; whatever is not
      // exactly the number 1 becomes 2.
      if (!paidWith(world, application.apply_id).length) application.item_type = body.item_type === 1 ? 1 : 2
      return application.apply_id
    }),

    '/api/ally/allyApplyInvestAddProject': signedIn(({ world, me, body }) => {
      const application = ownApplication(world, me.user_id, body.apply_id)
      const { apply_id, join_farm_id } = application
      const project = find(world.investmentProjects, 'project_id', body.project_id)
      const { project_id, farm_id, name } = project
      const money: unknown = body.investor_money
      if (application.status || farm_id !== join_farm_id) throw refuse(400, '这个申请不能投资该项目')
      if (!Number.isSafeInteger(money) || (money as number) <= 0) throw refuse(400, '请填写投资金额')

      const investment: Investment = {
        item_id: newId(world),
        apply_id,
        user_id: me.user_id,
        project_id,
        money: money as number,
        held_until: now() + timeToPay,
      }
      // Removal goes by object identity, so this takes away the hold but not the paid copy, which
      // carries the same item_id.
      const drop = () => void (world.investments = world.investments.filter((one) => one !== investment))
      const checkOpenSum = () => {
        if (!isInvestable(project)) throw refuse(400, '这个项目的投资期限已经过了')
        const open = openSum(world, project, me.user_id)
        if (open < investment.money)
          throw refuse(400, open ? `现在最多还能投资${(open / 100).toFixed(2)}元` : '这个项目的投资额度已经满了')
      }
      // Whoever begins anew gives up what was kept for them.
      world.investments = world.investments.filter(
        (one) => one.apply_id !== apply_id || one.project_id !== project_id || !one.held_until,
      )
      checkOpenSum()
      world.investments.push(investment)
      const payment = prepay(world, {
        amount: investment.money,
        title: `投资${name}`,
        // By the time the money arrives the hold may have lapsed or been replaced, so the status
        // and the open sum are tested again. With held_until at 0 the copy counts against
        // everybody, the payer included.
        onPaid() {
          if (application.status) throw refuse(400, '加盟申请已经提交，不能再投资')
          drop()
          checkOpenSum()
          world.investments.push({ ...investment, held_until: 0 })
        },
        onCancelled: drop,
      })
      return { payInfo: payment.web, itemId: investment.item_id }
    }),

    '/api/ally/allyInvestSubProjectPayDel': signedIn(({ world, me, body }) => {
      // An unknown item_id, or one of somebody else, leaves this undefined; the filter below then
      // removes nothing and the call still succeeds.
      const investment = world.investments.find(
        ({ item_id, user_id }) => item_id === Number(body.item_id) && user_id === me.user_id,
      )
      if (investment && !investment.held_until) throw refuse(400, '已经支付的投资不能撤回')
      world.investments = world.investments.filter((one) => one !== investment)
    }),

    '/api/ally/allyApplyInvest': signedIn(({ world, me, body }) => {
      const application = ownApplication(world, me.user_id, body.apply_id)
      if (application.status) throw refuse(400, '申请已经提交')
      if (!paidWith(world, application.apply_id).length) throw refuse(400, '请先投资项目')
      handIn(application)
    }),
  },
}
