import type { RelatedNote } from '@fendles/client/reads/relatedNotes'
import {
  BrokenLinkIcon,
  ClearIcon,
  CopyIcon,
  LinkIcon,
  NotesKindIcon,
} from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import type { RelatedActions } from './useRelatedActions'

export function relatedMenu(note: RelatedNote, actions: RelatedActions): HoldMenuAction[][] {
  const open = { label: 'Open', glyph: NotesKindIcon, onPress: () => actions.open(note) }
  const link = { label: 'Link these notes', glyph: LinkIcon, onPress: () => actions.link(note) }
  const unlink = {
    label: 'Unlink these notes',
    glyph: BrokenLinkIcon,
    onPress: () => actions.unlink(note),
  }
  const merge = { label: 'Merge', glyph: CopyIcon, onPress: () => actions.merge(note) }
  const markUnrelated = {
    label: 'Not related',
    glyph: ClearIcon,
    destructive: true,
    onPress: () => actions.markUnrelated(note),
  }
  const linkActions = note.isLinked ? [unlink] : [link]
  return [
    [open],
    note.merge ? [...linkActions, merge] : linkActions,
    ...(note.isLinked ? [] : [[markUnrelated]]),
  ]
}
