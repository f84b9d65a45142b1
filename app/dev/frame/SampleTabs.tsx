import { CalendarIcon, FendlesIcon, HomeIcon } from '@fendles/design/glyphs/icons'
import { showMessage } from '../../base/frame/appMessage'
import type { CaptureDoor } from '../../base/frame/capture/captureDoors'
import { TabsLayout } from '../../base/frame/tabs/TabsLayout'
import type { Tab } from '../../base/frame/tabs/tabs'

const tabs: Tab[] = [
  { route: 'index', label: 'Home', glyph: HomeIcon },
  { route: 'fendles', label: 'Fendles', glyph: FendlesIcon },
  { route: 'calendar', label: 'Calendar', glyph: CalendarIcon },
]

const doors: CaptureDoor[] = [
  { key: 'note', label: 'Note', spokenLabel: 'New note' },
  { key: 'task', label: 'Task', spokenLabel: 'New task' },
  { key: 'event', label: 'Event', spokenLabel: 'New event' },
  { key: 'place', label: 'Place', spokenLabel: 'New place' },
]

export function SampleTabs() {
  const say = ({ spokenLabel }: CaptureDoor) => showMessage({ kind: 'receipt', text: spokenLabel })
  return <TabsLayout tabs={tabs} strip={{ kind: 'offline' }} capture={{ doors, onChoose: say }} />
}
