import { useMoment } from '@fendles/app/base/dates/useMoment'
import type { ActGroup } from '@fendles/core/librarian/actCounts'
import { describeAct, movementLineWithVerb } from '@fendles/core/librarian/describeAct'
import { titleBeginsWith } from '@fendles/core/note-titles/titleRepeatsFirstSentence'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { factLine } from '@fendles/core/wording/factLine'
import { spoken } from '@fendles/core/wording/spoken'
import { AppText } from '@fendles/design'
import { TickCircle } from '@fendles/design/controls/TickCircle'
import { rowBox } from '@fendles/design/lists/rowBox'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'

type GroupProps = { group: ActGroup; ticked: boolean | 'some'; onToggle(): void }

export function GroupHeaderRow({ group, ticked, onToggle }: GroupProps) {
  const { secondary, tertiary } = useTheme().color
  const { label, selectableIds } = group
  const isDone = selectableIds.length === 0
  return (
    <PlainPressable
      target="row"
      role="checkbox"
      aria-checked={isDone || (ticked === 'some' ? 'mixed' : ticked)}
      aria-label={`${ticked === true ? 'Deselect' : 'Select'} ${label}`}
      disabled={isDone}
      onPress={onToggle}
      style={[styles.row, styles.header]}
    >
      <TickCircle ticked={isDone || ticked} />
      <AppText color={isDone ? tertiary : secondary} style={styles.label}>
        {label}
      </AppText>
    </PlainPressable>
  )
}

type ActionProps = {
  act: LibrarianAct
  seenBy: string | null
  ticked: boolean
  onToggle(): void
}

export function ActionRow({ act, seenBy, ticked, onToggle }: ActionProps) {
  const { ink, secondary, tertiary, hairlineOnCard } = useTheme().color
  const description = describeAct(act, useMoment())
  const { name } = description
  const isOpen = act.status === 'proposed'
  const isDone = act.status === 'applied'
  return (
    <PlainPressable
      target="row"
      role="checkbox"
      aria-checked={isDone || (isOpen && ticked)}
      aria-label={spoken([act.summary, description.happens, isOpen && seenBy])}
      disabled={!isOpen}
      onPress={onToggle}
      style={styles.row}
    >
      <TickCircle ticked={isDone || (isOpen && ticked)} />
      <View style={styles.text}>
        <AppText type="subhead" color={isOpen ? ink : tertiary} numberOfLines={2}>
          {name}
        </AppText>
        <AppText type="footnote" color={isOpen ? secondary : tertiary} numberOfLines={3}>
          {factLine([movementLineWithVerb(description), isOpen && seenBy])}
        </AppText>
        {act.rationale && !titleBeginsWith(name, act.rationale) && (
          <AppText type="footnote" color={tertiary} numberOfLines={3}>
            {`“${act.rationale}”`}
          </AppText>
        )}
      </View>
      <RowSeparator color={hairlineOnCard} left={BESIDE_TICK} right={0} />
    </PlainPressable>
  )
}

const BESIDE_TICK = layout.gutter + 22 + space.s3

const styles = StyleSheet.create({
  row: rowBox,
  header: { minHeight: 44, paddingBottom: 0 },
  label: { ...textStyles.capitalEyebrow, flex: 1 },
  text: { flex: 1, gap: 2 },
})
