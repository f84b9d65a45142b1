import { Row } from '@fendles/design'
import { DeleteIcon } from '@fendles/design/glyphs/icons'
import { router } from 'expo-router'
import { SettingsGlyph } from '../../../parts/settings/rows/SettingsGlyph'
import type { SettingsRowProps } from '../../../parts/settings/rows/SettingsRowProps'

export function DeletedNotesRow({ last }: SettingsRowProps) {
  return (
    <Row
      lead={<SettingsGlyph glyph={DeleteIcon} pigment="carmine" />}
      title="Recently deleted"
      chevron
      last={last}
      onPress={() => router.push('/settings/recently-deleted')}
    />
  )
}
