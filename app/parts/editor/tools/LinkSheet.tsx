import { AppText, Row } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { SheetShell } from '@fendles/design/sheets/SheetShell'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { typedAddress } from './typedAddress'
import type { NoteToolsState } from './useNoteTools'

/** Asks where the chosen words are to lead. */
export function LinkSheet({ link }: Pick<NoteToolsState, 'link'>) {
  return (
    <AppSheet visible={link.isOpen} onClose={link.close} onDismissed={link.onDismissed}>
      <LinkForm href={link.href} onSave={link.save} />
    </AppSheet>
  )
}

type FormProps = {
  /** Where the words lead already. */
  href: string | null
  /** Called with '' to end the link. */
  onSave(href: string): void
}

function LinkForm({ href, onSave }: FormProps) {
  const { danger } = useTheme().color
  const [typed, setTyped] = useState(href ?? '')
  const [isRefused, setRefused] = useState(false)

  function save(): void {
    const address = typedAddress(typed)
    if (address === null) setRefused(true)
    else onSave(address)
  }
  return (
    <SheetShell
      look="editor"
      title={href === null ? 'Add link' : 'Edit link'}
      buttons={[{ label: 'Save', enabled: typed.trim() !== '', onPress: save }]}
      testID="link-sheet"
    >
      <SheetField
        label="Address"
        value={typed}
        onChangeText={(text) => {
          setTyped(text)
          setRefused(false)
        }}
        placeholder="example.com"
        autoFocus
        autoCapitalize="none"
        autoCorrect={false}
        inputMode="url"
        returnKeyType="done"
        onSubmitEditing={save}
      />
      {isRefused && (
        <AppText type="footnote" color={danger} role="alert" style={styles.refusal}>
          Use the address of a web page, an e-mail address or a phone number.
        </AppText>
      )}
      {href !== null && (
        <Row title="Remove link" titleColor={danger} onPress={() => onSave('')} last />
      )}
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  refusal: { paddingHorizontal: layout.gutter, paddingTop: space.s2 },
})
