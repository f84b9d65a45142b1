import type { FendleId } from '@fendles/core/ids/recordId'
import { thingKindSchema } from '@fendles/core/things/thingKinds'
import { useLocalSearchParams } from 'expo-router'
import { NotFoundScreen } from '../../../base/frame/NotFoundScreen'
import { TabQuerySubscription } from '../../../base/frame/tabs/TabQuerySubscription'
import { NotesOfKindScreen } from '../../../features/notes/list/NotesOfKindScreen'

export default function NotesOfKindRoute() {
  const asked = useLocalSearchParams<{ kind: string; fendle?: FendleId }>()
  const { data: kind } = thingKindSchema.safeParse(asked.kind)
  if (!kind) return <NotFoundScreen />
  return (
    <TabQuerySubscription>
      <NotesOfKindScreen kind={kind} fendleId={asked.fendle ?? null} />
    </TabQuerySubscription>
  )
}
