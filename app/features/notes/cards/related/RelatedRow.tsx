import type { RelatedNote } from '@fendles/client/reads/notes/relatedNotes'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import {
  BrokenLinkIcon,
  ClearIcon,
  CopyIcon,
  LinkIcon,
  NotesKindIcon,
} from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import { StyleSheet } from 'react-native'
import { CardRow } from '../kit/CardRow'
import { RelatedPicture } from './RelatedPicture'
import { type RelatedReason, relatedReason } from './relatedReason'
import type { RelatedActions } from './useRelatedActions'

type Props = {
  note: RelatedNote
  day: { now: Date; zone: string }
  actions: RelatedActions
  last: boolean
}

export function RelatedRow({ note, day, actions, last }: Props) {
  const title = displayTitleOf(note)
  const reason = relatedReason(note, day)
  const spokenReason = reason && [reason.lead, reason.about].filter(Boolean).join(' ')
  return (
    <CardRow
      label={spokenReason ? `${title}. ${spokenReason}` : title}
      lead={<RelatedPicture note={note} />}
      trailing={
        note.merge && (
          <ActionPill
            label="Merge"
            accessibilityLabel={`Merge: ${title}`}
            busy={actions.mergingId === note.merge.id}
            onPress={() => actions.merge(note)}
          />
        )
      }
      menu={() => relatedMenu(note, actions)}
      onPress={() => actions.open(note)}
      last={last}
      testID={`related-${note.id}`}
    >
      <AppText type="subhead" numberOfLines={2}>
        {title}
      </AppText>
      {reason && <Reason {...reason} />}
    </CardRow>
  )
}

function Reason({ lead, about }: RelatedReason) {
  const { ink, secondary } = useTheme().color
  return (
    <AppText type="footnote" color={secondary} numberOfLines={2}>
      {lead}
      {about && <AppText style={[styles.about, { color: ink }]}> {about}</AppText>}
    </AppText>
  )
}

function relatedMenu(note: RelatedNote, actions: RelatedActions): HoldMenuAction[][] {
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

const styles = StyleSheet.create({ about: { fontFamily: families.sansMedium } })
