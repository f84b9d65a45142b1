import { TabsLayout } from '@fendles/app/base/frame/tabs/TabsLayout'
import { tabs } from '@fendles/app/base/frame/tabs/tabs'
import { useSyncStrip } from '@fendles/app/base/library/useSyncStrip'
import { useCaptureDoors } from '@fendles/app/features/capture/quick-add/useCaptureDoors'

export default function HomeTabs() {
  return <TabsLayout tabs={tabs} strip={useSyncStrip()} capture={useCaptureDoors()} />
}
