import { useLocalSearchParams } from 'expo-router'
import { TabQuerySubscription } from '../../../base/frame/tabs/TabQuerySubscription'
import { ConversationPage } from '../../../parts/chat/ConversationPage'

export default function ConversationRoute() {
  const { threadId } = useLocalSearchParams<{ threadId: string }>()
  return (
    <TabQuerySubscription>
      <ConversationPage key={threadId} threadId={threadId} />
    </TabQuerySubscription>
  )
}
