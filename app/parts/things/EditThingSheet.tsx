import type { SavedThing } from '@fendles/client/reads/things/savedThings'
import { editThing } from '@fendles/client/writes/things/thingDetails'
import { editableFieldsOf, fieldProblem, typedValues } from '@fendles/core/things/editableFields'
import { AppText, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { type ReportEdits, useReportEdits, useUnsavedEdits } from '../../base/frame/useUnsavedEdits'
import { useClient } from '../../base/library/useClient'
import { whyNotChanged } from './thingChanges'

type Props = { thing: SavedThing; visible: boolean; onClose(): void }

export function EditThingSheet({ thing, visible, onClose }: Props) {
  const { hasEdits, onEdits, discardAfterAsking } = useUnsavedEdits()
  return (
    <AppSheet visible={visible} busy={hasEdits} onClose={() => discardAfterAsking(onClose)}>
      <DetailsForm thing={thing} onEdits={onEdits} onSaved={onClose} />
    </AppSheet>
  )
}

type FormProps = Pick<Props, 'thing'> & { onEdits: ReportEdits; onSaved(): void }

/** Fields that the person hasn't edited continue to show the stored value, which may still be updated. */
function DetailsForm({ thing, onEdits, onSaved }: FormProps) {
  const client = useClient()
  const { danger } = useTheme().color
  const fields = editableFieldsOf(thing.kind)
  const [typed, setTyped] = useState<Record<string, string>>({})
  const stored = typedValues(fields, thing)
  const values = { ...stored, ...typed }
  useReportEdits(
    fields.some(({ path }) => values[path] !== stored[path]),
    onEdits,
  )
  // Only checks edited fields, so that an invalid value from a web page doesn't disable "Save".
  const problems = fields.map((field) => {
    const text = typed[field.path]
    return text === undefined ? null : fieldProblem(field, text)
  })

  async function save(): Promise<void> {
    const saving = client.write(editThing, { thingId: thing.thingId, values: typed })
    if (await succeedsOrShowsError(saving, whyNotChanged)) onSaved()
  }

  return (
    <SheetShell
      variant="editor"
      title="Edit"
      testID="edit-thing"
      buttons={[
        {
          label: 'Save',
          enabled: problems.every((problem) => problem === null),
          onPress: save,
          testID: 'edit-thing-save',
        },
      ]}
    >
      {fields.map(({ path, label, kind, maxLength }, index) => (
        <View key={path}>
          <SheetField
            label={label}
            value={values[path]}
            onChangeText={(text) => setTyped((others) => ({ ...others, [path]: text }))}
            maxLength={maxLength}
            inputMode={kind === 'number' ? 'numeric' : 'text'}
          />
          {problems[index] && (
            <AppText type="footnote" color={danger} role="alert" style={styles.problem}>
              {problems[index]}
            </AppText>
          )}
        </View>
      ))}
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  problem: { paddingHorizontal: layout.gutter, paddingTop: space.s1 },
})
