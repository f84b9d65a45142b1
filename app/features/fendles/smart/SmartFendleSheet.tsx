import {
  type ReportEdits,
  useReportEdits,
  useUnsavedEdits,
} from '@fendles/app/base/frame/useUnsavedEdits'
import { useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { ChooseFendlesSheet } from '@fendles/app/parts/fendles/picker/ChooseFendlesSheet'
import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { Row, SheetShell } from '@fendles/design'
import { SettingsSwitch } from '@fendles/design/controls/SettingsSwitch'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useState } from 'react'
import { DayFilterRow } from './DayFilterRow'
import { KindFilter } from './KindFilter'
import { openSmartFendle } from './openSmartFendle'
import { useSmartFendleActions } from './smartFendleActions'
import type { SmartFendle } from './smartFendleReads'

type Props = {
  visible: boolean
  /** Null for a new smart fendle. */
  fendle: SmartFendle | null
  onClose(): void
}

export function SmartFendleSheet({ visible, fendle, onClose }: Props) {
  const { hasEdits, onEdits, discardAfterAsking } = useUnsavedEdits()
  return (
    <AppSheet
      visible={visible}
      busy={hasEdits}
      onClose={() => discardAfterAsking(onClose)}
      backdropAccessibilityLabel="Close without saving"
    >
      <SmartFendleForm fendle={fendle} onEdits={onEdits} onSaved={onClose} />
    </AppSheet>
  )
}

type SmartFendleFormProps = Pick<Props, 'fendle'> & { onEdits: ReportEdits; onSaved(): void }

function SmartFendleForm({ fendle, onEdits, onSaved }: SmartFendleFormProps) {
  const { data: tree } = useFendleTree()
  const { create, edit } = useSmartFendleActions()
  const [initial] = useState({ name: fendle?.name ?? '', filters: fendle?.filters ?? {} })
  const [name, setName] = useState(initial.name)
  const [filters, setFilters] = useState<SmartFendleFilters>(initial.filters)
  useReportEdits(name !== initial.name || filters !== initial.filters, onEdits)
  const [isPicking, setPicking] = useState(false)
  const [isSaving, setSaving] = useState(false)
  const { text = '', fendleIds = [], thingKinds = [], hasOpenTask } = filters
  const change = (changed: SmartFendleFilters) => setFilters({ ...filters, ...changed })
  // The filter keeps deleted fendles until the person picks others, because they may be restored.
  const living = fendleIds.filter((id) => tree.byId.has(id))
  const fendleNames = fendleIds.map((id) => tree.byId.get(id)?.name ?? 'A deleted fendle')

  async function save(): Promise<void> {
    setSaving(true)
    const values = { name, filters: withoutEmpty(filters) }
    if (fendle) await edit(fendle, values, onSaved)
    else {
      await create(values, (id) => {
        onSaved()
        openSmartFendle(id)
      })
    }
    setSaving(false)
  }
  return (
    <SheetShell
      variant="editor"
      title={fendle ? 'Edit filters' : 'New smart fendle'}
      buttons={[
        {
          label: 'Save',
          enabled: name.trim() !== '' && !isSaving,
          onPress: () => save(),
        },
      ]}
      testID="smart-fendle-form"
    >
      <SheetField
        label="Name"
        value={name}
        onChangeText={setName}
        maxLength={NAME_MAX_LENGTH}
        autoCorrect={false}
      />
      <SheetField
        label="Words in the note"
        value={text}
        onChangeText={(typed) => change({ text: typed })}
        autoCorrect={false}
      />
      <KindFilter chosen={thingKinds} onChange={(kinds) => change({ thingKinds: kinds })} />
      <Row
        title="On fendles"
        trailing={fendleNames.join(', ') || 'Any'}
        chevron
        onPress={() => setPicking(true)}
      />
      <Row
        title="With an open task"
        trailingSlot={
          <SettingsSwitch
            value={hasOpenTask ?? false}
            accessibilityLabel="With an open task"
            onValueChange={(isOn) => change({ hasOpenTask: isOn || undefined })}
          />
        }
      />
      <DayFilterRow
        title="Saved since"
        value={filters.savedAfter}
        onChange={(savedAfter) => change({ savedAfter })}
      />
      <DayFilterRow
        title="Saved before"
        value={filters.savedBefore}
        onChange={(savedBefore) => change({ savedBefore })}
        last
      />
      <ChooseFendlesSheet
        visible={isPicking}
        noteIds={null}
        currentIds={living}
        onDone={(ids) => {
          setPicking(false)
          change({ fendleIds: ids })
        }}
        onClose={() => setPicking(false)}
      />
    </SheetShell>
  )
}

function withoutEmpty({ text, fendleIds, thingKinds, ...rest }: SmartFendleFilters) {
  const filters: SmartFendleFilters = { ...rest }
  if (text?.trim()) filters.text = text.trim()
  if (fendleIds?.length) filters.fendleIds = fendleIds
  if (thingKinds?.length) filters.thingKinds = thingKinds
  return filters
}
