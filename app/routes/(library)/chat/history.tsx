import { TabQuerySubscription } from '../../../base/frame/tabs/TabQuerySubscription'
import { ChatHistoryScreen } from '../../../features/chat-history/ChatHistoryScreen'

export default function ChatHistoryRoute() {
  return (
    <TabQuerySubscription>
      <ChatHistoryScreen />
    </TabQuerySubscription>
  )
}
