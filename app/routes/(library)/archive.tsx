import { TabQuerySubscription } from '../../base/frame/tabs/TabQuerySubscription'
import { ArchiveScreen } from '../../features/notes/list/ArchiveScreen'

export default function ArchiveRoute() {
  return (
    <TabQuerySubscription>
      <ArchiveScreen />
    </TabQuerySubscription>
  )
}
