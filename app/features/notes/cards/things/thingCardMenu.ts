import {
  CapturePlusIcon,
  CheckIcon,
  ClearIcon,
  CopyIcon,
  DeleteIcon,
  DetailsIcon,
  FindInTextIcon,
  type Glyph,
  NotesKindIcon,
  OpenLinkIcon,
  PageSourceIcon,
  SearchIcon,
} from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import type { MenuAction } from './thingActions'
import type { ThingView } from './thingView'

const LINES: Record<MenuAction, { label: string; glyph: Glyph }> = {
  search: { label: 'Search', glyph: SearchIcon },
  open: { label: 'Open', glyph: OpenLinkIcon },
  outside: { label: 'Open page', glyph: OpenLinkIcon },
  look: { label: 'Details', glyph: DetailsIcon },
  add: { label: 'Add to note', glyph: CapturePlusIcon },
  save: { label: 'Save as a new note', glyph: NotesKindIcon },
  copy: { label: 'Copy link', glyph: CopyIcon },
  confirm: { label: 'This is the right one', glyph: CheckIcon },
  reject: { label: 'Not this one', glyph: ClearIcon },
  show: { label: 'Show in note', glyph: FindInTextIcon },
  remove: { label: 'Remove from this note', glyph: DeleteIcon },
}

const GROUPS: readonly (readonly MenuAction[])[] = [
  ['search', 'open', 'outside', 'look', 'add', 'save', 'copy'],
  ['confirm', 'reject'],
  ['show', 'remove'],
]

const COPY_LABELS = { wifi: 'Copy password', phone: 'Copy number', email: 'Copy address' }

export function thingCardMenu(
  view: ThingView,
  offered: readonly MenuAction[],
  run: (action: MenuAction, view: ThingView) => void,
): HoldMenuAction[][] {
  const lineOf = (action: MenuAction): HoldMenuAction => ({
    ...LINES[action],
    ...(action === 'open' && view.page && { glyph: PageSourceIcon }),
    ...(action === 'outside' && view.outside && { label: view.outside.label }),
    ...(action === 'copy' && view.special && { label: COPY_LABELS[view.special.kind] }),
    destructive: action === 'remove',
    onPress: () => run(action, view),
  })
  return GROUPS.map((group) => group.filter((action) => offered.includes(action)).map(lineOf))
}
