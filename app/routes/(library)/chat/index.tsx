import { TabQuerySubscription } from '../../../base/frame/tabs/TabQuerySubscription'
import { NewChatScreen } from '../../../features/chat-history/NewChatScreen'

export default function NewChatRoute() {
  return (
    <TabQuerySubscription>
      <NewChatScreen />
    </TabQuerySubscription>
  )
}
