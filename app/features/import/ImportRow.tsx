import { count } from '@fendles/core/wording/count'
import { ImportIcon } from '@fendles/design/glyphs/icons'
import { openPage } from '../../base/frame/navigation/openPage'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { isUnderWay, useOpenImports } from './importReads'

export function ImportRow({ last }: SettingsRowProps) {
  const batches = useOpenImports()
  const waiting = batches
    .filter((batch) => !isUnderWay(batch))
    .reduce((sum, { counts }) => sum + counts.staged, 0)
  return (
    <SettingsLinkRow
      glyph={ImportIcon}
      pigment="ochre"
      title="Import"
      fact={waiting > 0 ? `${count(waiting, 'note')} to look over` : 'Notes from elsewhere'}
      trailing={batches.some(isUnderWay) ? 'Importing…' : undefined}
      last={last}
      onPress={() => openPage('/settings/import')}
    />
  )
}
