import {
  FendleEditor,
  type FendleEditorSubject,
} from '@fendles/app/parts/fendles/editor/FendleEditor'
import { SettingsPage } from '@fendles/app/parts/settings/SettingsPage'
import { HeaderControl } from '@fendles/design'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { useState } from 'react'
import { ManagedFendles } from './ManagedFendles'

export function FendlesManagerScreen() {
  const [edited, setEdited] = useState<FendleEditorSubject | null>(null)
  const createFendle = () => setEdited({ kind: 'new', parentId: null })
  return (
    <SettingsPage
      title="Fendles"
      controls={<HeaderControl glyph={CapturePlusIcon} label="New fendle" onPress={createFendle} />}
    >
      <ManagedFendles onEdit={(id) => setEdited({ kind: 'fendle', id })} onCreate={createFendle} />
      <FendleEditor subject={edited} onClose={() => setEdited(null)} />
    </SettingsPage>
  )
}
