import { AppText, SheetShell } from '@fendles/design'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { SHOPPING_WORDING } from '../../parts/shopping/shoppingWording'

type Props = {
  title: string
  label: string
  hint?: string
  text: string
  canBeEmpty?: boolean
  /** Null if the text is valid. */
  problemOf?(text: string): string | null
  onSave(text: string): Promise<void>
  onBack(): void
}

const MAX_TEXT_LENGTH = 200

export function LineTextPage({ title, label, hint, text: before, canBeEmpty, ...props }: Props) {
  const { problemOf, onSave, onBack } = props
  const { secondary, danger } = useTheme().color
  const [text, setText] = useState(before)
  const [problem, setProblem] = useState<string | null>(null)
  const canSave = canBeEmpty || text.trim() !== ''

  async function save(): Promise<void> {
    const newProblem = problemOf?.(text) ?? null
    setProblem(newProblem)
    if (newProblem === null && canSave) await onSave(text)
  }
  const message = problem ?? hint
  return (
    <SheetShell
      title={title}
      onClose={onBack}
      buttons={[{ label: SHOPPING_WORDING.save, enabled: canSave, onPress: save }]}
      testID="shopping-text"
    >
      <SheetField
        label={label}
        value={text}
        onChangeText={(next) => {
          setText(next)
          setProblem(null)
        }}
        onSubmitEditing={() => void save()}
        maxLength={MAX_TEXT_LENGTH}
        selectTextOnFocus
        autoFocus
        returnKeyType="done"
        testID="shopping-text-field"
      />
      {message && (
        <AppText
          type="footnote"
          color={problem ? danger : secondary}
          aria-live="polite"
          style={styles.line}
        >
          {message}
        </AppText>
      )}
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: space.s2, marginHorizontal: layout.gutter },
})
