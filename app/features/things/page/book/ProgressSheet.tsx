import { AppText, Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { readPageDraft } from './pageDraft'

type FormProps = {
  /** The page that was entered the last time. */
  page: number | null
  pageCount: number | null
  onSave(page: number): void
  onFinished(): void
  onClose(): void
}

export function ProgressSheet({ visible, ...form }: FormProps & { visible: boolean }) {
  return (
    <AppSheet visible={visible} onClose={form.onClose}>
      <ProgressForm {...form} />
    </AppSheet>
  )
}

function ProgressForm({ page, pageCount, onSave, onFinished, onClose }: FormProps) {
  const { secondary } = useTheme().color
  const [typed, setTyped] = useState(page ? String(page) : '')
  const draft = readPageDraft(typed, pageCount)
  const isNew = draft.page !== null && draft.page !== page
  const label = pageCount ? `Page, of ${pageCount}` : 'Page'
  const save = () => draft.page !== null && onSave(draft.page)
  return (
    <SheetShell
      variant="editor"
      title="Progress"
      headerAction={{ label: 'Cancel', onPress: onClose }}
      testID="book-progress"
      buttons={[{ label: 'Save', enabled: isNew, onPress: save, testID: 'book-progress-save' }]}
    >
      <SheetField
        label={label}
        value={typed}
        onChangeText={setTyped}
        maxLength={5}
        inputMode="numeric"
        selectTextOnFocus
        autoFocus
        returnKeyType="done"
        onSubmitEditing={isNew ? save : undefined}
      />
      <AppText type="footnote" color={secondary} aria-live="polite" style={styles.problem}>
        {draft.problem}
      </AppText>
      <Row title="Finished" onPress={onFinished} last testID="book-finished" />
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  problem: { minHeight: 18, marginHorizontal: layout.gutter, marginTop: space.s1 },
})
