import { NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import { SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useState } from 'react'

type Props = { visible: boolean; name: string; onSave(name: string): void; onClose(): void }

/** In which the person gives a thing another name. */
export function RenameThingSheet({ visible, onClose, ...field }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <NameForm {...field} />
    </AppSheet>
  )
}

/** It begins anew whenever the sheet opens. */
function NameForm({ name, onSave }: Pick<Props, 'name' | 'onSave'>) {
  const [typed, setTyped] = useState(name)
  const isName = typed.trim() !== ''
  const save = () => onSave(typed)
  return (
    <SheetShell
      look="editor"
      title="Rename"
      testID="rename-thing"
      buttons={[{ label: 'Save', enabled: isName, onPress: save, testID: 'rename-thing-save' }]}
    >
      <SheetField
        label="Name"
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
