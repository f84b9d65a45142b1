import { noteIdSchema } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { TabQuerySubscription } from '../../base/frame/tabs/TabQuerySubscription'
import { AskScreen } from '../../features/ask/AskScreen'

type Params = { referenceItemId?: string; referenceNonce?: string }

export default function AskRoute() {
  const { referenceItemId, referenceNonce } = useLocalSearchParams<Params>()
  const about = noteIdSchema.safeParse(referenceItemId).data
  return (
    <TabQuerySubscription>
      <AskScreen key={referenceNonce} about={about} />
    </TabQuerySubscription>
  )
}
