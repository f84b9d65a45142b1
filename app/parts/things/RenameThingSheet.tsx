import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useState } from 'react'

type Props = {
  visible: boolean
  name: string
  /** Replaces the default texts if the field isn't a name. */
  wording?: { title: string; label: string }
  onSave(name: string): void
  onClose(): void
}

const NAME = { title: 'Rename', label: 'Name' }

export function RenameThingSheet({ visible, onClose, ...field }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <NameForm {...field} />
    </AppSheet>
  )
}

/** A separate component, so that the typed text is reset whenever the sheet opens. */
function NameForm({ name, wording = NAME, onSave }: Pick<Props, 'name' | 'wording' | 'onSave'>) {
  const [typed, setTyped] = useState(name)
  const hasText = typed.trim() !== ''
  const save = () => onSave(typed)
  return (
    <SheetShell
      variant="editor"
      title={wording.title}
      testID="rename-thing"
      buttons={[{ label: 'Save', enabled: hasText, onPress: save, testID: 'rename-thing-save' }]}
    >
      <SheetField
        label={wording.label}
        value={typed}
        onChangeText={setTyped}
        maxLength={NAME_MAX_LENGTH}
        onSubmitEditing={hasText ? save : undefined}
        returnKeyType="done"
        autoFocus
      />
    </SheetShell>
  )
}
