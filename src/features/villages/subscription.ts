import { confirm, toast } from '@/host'
import { subscribe } from '@/records/subscribe'
import { doubleTap, oneAtATime } from '@/utils/oneAtATime'
import { isSignedIn, promptLogin } from '@/utils/session'

/** Subscribes to a village, or ends it after asking. Every page that shows the village hears of it. */
export const useSubscription = () =>
  oneAtATime(async (village_id: string, isSubscribed: boolean, reload?: () => unknown) => {
    if (!isSignedIn()) return promptLogin()
    if (isSubscribed && !(await confirm('确认取消订阅', '确定要取消订阅该乡村吗？'))) return
    const pause = doubleTap()
    const isDone = await subscribe(Number(village_id), !isSubscribed, reload)
    if (isDone) toast(isSubscribed ? '已取消订阅' : '订阅成功', { icon: 'success' })
    await pause
  })
