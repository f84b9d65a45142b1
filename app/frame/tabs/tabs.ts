import { FendlesIcon, HomeIcon, type TabGlyph, TasksTabIcon } from '@fendles/design/glyphs/icons'

export type Tab = {
  /** The name of its route below `routes/(library)/(tabs)/`. */
  route: string
  label: string
  glyph: TabGlyph
}

/** The places of the tab bar, in their order. A place is added with the screen it leads to. */
export const tabs: Tab[] = [
  { route: 'index', label: 'Home', glyph: HomeIcon },
  { route: 'fendles', label: 'Fendles', glyph: FendlesIcon },
  { route: 'tasks', label: 'Tasks', glyph: TasksTabIcon },
]
