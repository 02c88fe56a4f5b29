import { computed, onUnmounted, reactive, ref, shallowRef } from 'vue'
import { ask } from '@/utils/api'
import { useConnecting } from '@/utils/liveConnection'
import { askList } from '@/utils/pager'
import { isSignedIn, promptLogin } from '@/utils/session'
import { settings } from '@/utils/settings'
import { useChatSocket, type ChatLogin } from './chatSocket'
import { useHistory } from '@/components/chat/history'
import type { ChatMessage, ChatRoomItem, ChatRoomRecord } from '@/components/chat/messages'
import { HandledError } from '@/utils/failures'

interface Listener {
  /** The server has this message, which was missing here; `isLive`: it has just come by the connection. */
  arrived(message: ChatMessage, isLive?: boolean): void
  /** The connection has ended by itself; `hasSlept`: because the phone has. */
  ended(hasSlept?: boolean): void
  /** The page closes: to be told when nobody needs the connection any more. */
  leave(close: () => void): void
}

/** The user's private room with a farm: its messages, and the connection that brings new ones. */
export function useConversation(farm_id: string, { arrived, ended, leave }: Listener) {
  const room = shallowRef<ChatRoomRecord>()
  /** The farm, as the list of conversations shows it. */
  const farm = shallowRef<ChatRoomItem>()
  const login = ref<ChatLogin>()
  const socket = shallowRef<ReturnType<typeof useChatSocket>>()
  /** The room could not be opened, or its messages did not arrive. */
  const hasFailed = ref(false)

  const history = useHistory<ChatMessage>({
    async load(last_message_id) {
      const { room_id } = room.value!
      return askList('GET /im/api/chat/messages/:room_id', { room_id, last_message_id, limit: 10 }, { tell: 'always' })
    },
    arrived,
  })
  const messages = history.lines

  let hasLeft = false
  onUnmounted(() => {
    hasLeft = true
    leave(() => socket.value?.closeWebSocket())
  })

  async function findRoom() {
    const found = await ask(
      'POST /im/api/chat/room/private',
      { room_type: 2, to_type: 'farm', to: farm_id },
      { tell: 'always' },
    )
    if (!found?.root?.room_id) throw new HandledError('no room')
    farm.value = found.chat_item
    room.value = found.root
  }

  const isConnected = () => Boolean(socket.value) && !socket.value!.hasEnded.value
  async function enter() {
    if (!isConnected() && !isSignedIn()) {
      promptLogin()
      throw new HandledError('sign-in required')
    }
    if (!room.value) await findRoom()
    if (hasLeft) return
    if (!isConnected()) {
      const about = { url: settings.IM_WS_URL, roomInfo: room.value!, messageList: messages, loginInfo: login }
      socket.value = useChatSocket({
        ...about,
        heard: (message) => arrived(message, true),
        ended(hasSlept) {
          ended(hasSlept)
          connecting.ended()
        },
      })
    }
    await readNewest()
  }
  /** What was said until the connection was there. */
  const readNewest = () => history.catchUp(socket.value!.ready)

  const connecting = useConnecting(async () => {
    if (!farm_id) return
    try {
      await enter()
      hasFailed.value = false
    } catch (error) {
      hasFailed.value = true
      throw error
    }
  })

  return reactive({
    room,
    farm,
    messages,
    login,
    hasFailed,
    isOpen: computed(() => Boolean(socket.value?.socketStatus.value)),
    /** Whether it could be opened, once that is known. */
    ready: async () => isConnected() && socket.value!.ready,
    /** Opens what is not open, or has ended, and reads what was said since. */
    connect: connecting.connect,
    loadOlder: history.loadOlder,
    readNewest,
    giveUp: () => socket.value?.giveUp(),
    send: ((...frame) => socket.value!.sendMessage(...frame)) as ReturnType<typeof useChatSocket>['sendMessage'],
  })
}
export type Conversation = ReturnType<typeof useConversation>
