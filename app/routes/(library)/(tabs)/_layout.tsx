import { captureDoors } from '../../../capture/quick-add/captureDoors'
import { TabsLayout } from '../../../frame/tabs/TabsLayout'
import { tabs } from '../../../frame/tabs/tabs'
import { useSyncStrip } from '../../../frame/tabs/useSyncStrip'

export default function HomeTabs() {
  return <TabsLayout tabs={tabs} strip={useSyncStrip()} capture={captureDoors} />
}
