import { clearMessage } from '@fendles/app/base/frame/appMessage'
import { recipePaint } from '@fendles/app/parts/recipes/recipePaint'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { AppText, SheetShell } from '@fendles/design'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import type { SheetButton } from '@fendles/design/sheets/SheetButtons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { OpenedRecipe } from '../openedRecipe'
import type { RecoveryRow } from './recoveryRows'
import { useRecovery } from './useRecovery'

type Props = { opened: OpenedRecipe; visible: boolean; onClose(): void }

/** Asks what to do with changes to a recipe that the server refused or that couldn't be sent. */
export function RecoverySheet({ opened, visible, onClose }: Props) {
  const [isBusy, setIsBusy] = useState(false)
  return (
    <AppSheet visible={visible} onClose={onClose} busy={isBusy}>
      <RecoveryQuestion opened={opened} isBusy={isBusy} onBusy={setIsBusy} onAnswered={onClose} />
    </AppSheet>
  )
}

type QuestionProps = {
  opened: OpenedRecipe
  isBusy: boolean
  onBusy(isBusy: boolean): void
  onAnswered(): void
}

function RecoveryQuestion({ opened, isBusy, ...on }: QuestionProps) {
  const { secondary } = useTheme().color
  const { rows, isRead, isRefused, ...answers } = useRecovery(opened, on)
  // The message that asked for this review is no longer needed.
  useEffect(() => clearMessage(), [])
  const answer = (label: string, onPress: () => void, testID: string): SheetButton => ({
    label,
    onPress,
    testID,
    enabled: !isBusy,
    variant: 'secondary',
  })
  const whyRefused = rows.length > 0 ? RECIPE_WORDING.changedElsewhere : NOTHING_LEFT
  const reason = isRefused ? whyRefused : NOT_SENT
  if (!isRead) return null
  return (
    <SheetShell
      variant="question"
      title={RECIPE_WORDING.recoveryBand}
      testID="recipe-recovery"
      buttons={[
        {
          ...answer(
            isRefused ? 'Save my changes' : RECIPE_WORDING.tryAgain,
            answers.tryAgain,
            'recovery-try-again',
          ),
          variant: 'primary',
        },
        ...(isRefused
          ? [
              answer('Keep the saved recipe', answers.keepSaved, 'recovery-keep-saved'),
              answer('Keep mine as a new note', answers.keepMine, 'recovery-keep-mine'),
            ]
          : []),
      ]}
    >
      <AppText type="callout" color={secondary} style={styles.why}>
        {reason}
      </AppText>
      {rows.map((row) => (
        <ChangeLine key={row.key} row={row} />
      ))}
    </SheetShell>
  )
}

const NOT_SENT = 'Your changes are saved on this phone, but couldn’t be sent yet.'
const NOTHING_LEFT = 'The saved recipe already contains your changes.'

function ChangeLine({ row }: { row: RecoveryRow }) {
  const theme = useTheme()
  const { secondary, hairlineOnCard } = theme.color
  const { key, label, before, after, isRemoved } = row
  const change = [before, after].filter((text) => text !== null).join(' → ')
  return (
    <View
      accessible
      aria-label={change ? `${label}, ${change}` : label}
      testID={`recovery-row-${key}`}
      style={styles.row}
    >
      <AppText type={RECIPE_TYPE.ingredient} style={styles.label}>
        {label}
      </AppText>
      {change !== '' && (
        <AppText type="subhead" color={secondary} style={isRemoved && styles.removed}>
          {before}
          {before && after && ' → '}
          {after && <AppText style={{ color: recipePaint(theme).amount }}>{after}</AppText>}
        </AppText>
      )}
      <RowSeparator color={hairlineOnCard} left={layout.gutter} right={layout.gutter} />
    </View>
  )
}

const styles = StyleSheet.create({
  why: { paddingHorizontal: layout.gutter, paddingBottom: space.s2 },
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    columnGap: space.s3,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s3,
  },
  label: { flexGrow: 1 },
  removed: { textDecorationLine: 'line-through' },
})
