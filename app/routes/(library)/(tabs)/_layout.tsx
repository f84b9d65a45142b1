import { TabsLayout } from '../../../base/frame/tabs/TabsLayout'
import { tabs } from '../../../base/frame/tabs/tabs'
import { useSyncStrip } from '../../../base/library/useSyncStrip'
import { useCaptureDoors } from '../../../features/capture/quick-add/captureDoors'

export default function HomeTabs() {
  return <TabsLayout tabs={tabs} strip={useSyncStrip()} capture={useCaptureDoors()} />
}
