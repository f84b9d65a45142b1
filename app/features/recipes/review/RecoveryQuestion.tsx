import { AppText, SheetShell } from '@fendles/design'
import type { SheetButton } from '@fendles/design/sheets/SheetButtons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { clearMessage } from '../../../base/frame/appMessage'
import { RECIPE_WORDING } from '../../../parts/recipes/recipeWording'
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
  const { rows, ...answers } = useRecovery(opened, { busy: onBusy, answered: onAnswered })
  // The message that changes were refused leads to where the person is now.
  useEffect(() => clearMessage(), [])
  const answer = (label: string, onPress: () => void, testID: string): SheetButton => ({
    ...{ label, onPress, testID, enabled: !isBusy },
    variant: onPress === answers.tryAgain ? 'primary' : 'secondary',
  })
  return (
    <SheetShell
      look="question"
      title={RECIPE_WORDING.recoveryBand}
      testID="recipe-recovery"
      buttons={[
        answer('Save my changes', answers.tryAgain, 'recovery-try-again'),
        answer('Keep the saved recipe', answers.keepSaved, 'recovery-keep-saved'),
        answer('Keep mine as a new note', answers.keepMine, 'recovery-keep-mine'),
      ]}
    >
      <AppText type="callout" color={secondary} style={styles.why}>
        {rows.length > 0 ? WHY : NOTHING_LEFT}
      </AppText>
      {rows.map((row) => (
        <ChangeLine key={row.key} row={row} />
      ))}
    </SheetShell>
  )
}

const WHY = 'The recipe was changed elsewhere before these changes of yours could be saved.'
const NOTHING_LEFT = 'The saved recipe already says what you changed.'

const styles = StyleSheet.create({
  why: { paddingHorizontal: layout.gutter, paddingBottom: space.s2 },
})
