import { NO_DESTINATION_FACTS } from '@fendles/core/layouts/barDestination'
import { defaultBottomBar, drawnBar } from '@fendles/core/layouts/barLayout'
import {
  CalendarIcon,
  FendlesIcon,
  HomeIcon,
  MapIcon,
  type TabGlyph,
  TasksTabIcon,
} from '@fendles/design/glyphs/icons'

export type Tab = {
  /** The file name in `routes/(library)/(tabs)/`. */
  route: string
  label: string
  glyph: TabGlyph
}

/** The screens that tabs can open, by destination id. Destinations without a screen get no tab. */
const screens = new Map<string, Tab>([
  ['home', { route: 'index', label: 'Home', glyph: HomeIcon }],
  ['tasks', { route: 'tasks', label: 'Tasks', glyph: TasksTabIcon }],
  ['fendles', { route: 'fendles', label: 'Fendles', glyph: FendlesIcon }],
  ['calendar', { route: 'calendar', label: 'Calendar', glyph: CalendarIcon }],
  ['map', { route: 'map', label: 'Map', glyph: MapIcon }],
])

export const tabs: Tab[] = drawnBar(defaultBottomBar(), {
  ...NO_DESTINATION_FACTS,
  appDestinationsOn: new Set(screens.keys()),
}).flatMap(({ id }) => screens.get(id) ?? [])
