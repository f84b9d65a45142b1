import { Row } from '@fendles/design'
import type { ComponentProps } from 'react'
import { SettingsGlyph } from './SettingsGlyph'

type Props = Omit<ComponentProps<typeof Row>, 'lead' | 'chevron'> &
  ComponentProps<typeof SettingsGlyph>

export function SettingsLinkRow({ glyph, pigment, ...row }: Props) {
  return <Row {...row} lead={<SettingsGlyph glyph={glyph} pigment={pigment} />} chevron />
}
