import type { RelatedNote } from '@fendles/client/reads/relatedNotes'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import { StyleSheet } from 'react-native'
import { CardRow } from '../kit/CardRow'
import { RelatedPicture } from './RelatedPicture'
import { relatedMenu } from './relatedMenu'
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

const styles = StyleSheet.create({ about: { fontFamily: families.sansMedium } })
