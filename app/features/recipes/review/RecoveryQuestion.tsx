import { clearMessage } from '@fendles/app/base/frame/appMessage'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { AppText, SheetShell } from '@fendles/design'
import type { SheetButton } from '@fendles/design/sheets/SheetButtons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import type { OpenedRecipe } from '../openedRecipe'
import { ChangeLine } from './ChangeLine'
import { useRecovery } from './useRecovery'

type Props = {
  opened: OpenedRecipe
  isBusy: boolean
  onBusy(isBusy: boolean): void
  onAnswered(): void
}

export function RecoveryQuestion({ opened, isBusy, onBusy, onAnswered }: Props) {
  const { secondary } = useTheme().color
  const { rows, isRead, isRefused, ...answers } = useRecovery(opened, {
    busy: onBusy,
    answered: onAnswered,
  })
  // The message that asked for this review is no longer needed.
  useEffect(() => clearMessage(), [])
  const answer = (label: string, onPress: () => void, testID: string): SheetButton => ({
    label,
    onPress,
    testID,
    enabled: !isBusy,
    variant: 'secondary',
  })
  const whyRefused = rows.length > 0 ? CLASHED : NOTHING_LEFT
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

const CLASHED = 'The recipe was changed elsewhere before your changes could be saved.'
const NOT_SENT = 'Your changes are saved on this phone, but couldn’t be sent yet.'
const NOTHING_LEFT = 'The saved recipe already contains your changes.'

const styles = StyleSheet.create({
  why: { paddingHorizontal: layout.gutter, paddingBottom: space.s2 },
})
