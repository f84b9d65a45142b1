import { NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import { SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useState } from 'react'

type Props = {
  visible: boolean
  name: string
  /** Where something else than the name is corrected. */
  wording?: { title: string; label: string }
  onSave(name: string): void
  onClose(): void
}

const NAME = { title: 'Rename', label: 'Name' }

/** In which the person gives a thing another name. */
export function RenameThingSheet({ visible, onClose, ...field }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <NameForm {...field} />
    </AppSheet>
  )
}

/** It begins anew whenever the sheet opens. */
function NameForm({ name, wording = NAME, onSave }: Pick<Props, 'name' | 'wording' | 'onSave'>) {
  const [typed, setTyped] = useState(name)
  const isName = typed.trim() !== ''
  const save = () => onSave(typed)
  return (
    <SheetShell
      look="editor"
      title={wording.title}
      testID="rename-thing"
      buttons={[{ label: 'Save', enabled: isName, onPress: save, testID: 'rename-thing-save' }]}
    >
      <SheetField
        label={wording.label}
        value={typed}
        onChangeText={setTyped}
        maxLength={NAME_MAX_LENGTH}
        onSubmitEditing={isName ? save : undefined}
        returnKeyType="done"
        autoFocus
      />
    </SheetShell>
  )
}
