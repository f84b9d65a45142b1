import { TabQuerySubscription } from '@fendles/app/base/frame/tabs/TabQuerySubscription'
import { ChatHistoryScreen } from '@fendles/app/features/chat-history/ChatHistoryScreen'

export default function ChatHistoryRoute() {
  return (
    <TabQuerySubscription>
      <ChatHistoryScreen />
    </TabQuerySubscription>
  )
}
