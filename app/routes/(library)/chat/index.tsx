import { TabQuerySubscription } from '@fendles/app/base/frame/tabs/TabQuerySubscription'
import { NewChatScreen } from '@fendles/app/features/chat-history/NewChatScreen'

export default function NewChatRoute() {
  return (
    <TabQuerySubscription>
      <NewChatScreen />
    </TabQuerySubscription>
  )
}
