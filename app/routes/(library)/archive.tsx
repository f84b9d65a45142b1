import { TabQuerySubscription } from '../../frame/tabs/TabQuerySubscription'
import { ArchiveScreen } from '../../notes/list/ArchiveScreen'

export default function ArchiveRoute() {
  return (
    <TabQuerySubscription>
      <ArchiveScreen />
    </TabQuerySubscription>
  )
}
