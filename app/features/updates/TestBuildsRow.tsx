import { Row } from '@fendles/design'
import { ProofreadIcon } from '@fendles/design/glyphs/icons'
import { router } from 'expo-router'
import { buildNumber } from '../../base/platform/appBuild'
import { SettingsGlyph } from '../../parts/settings/rows/SettingsGlyph'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { appUpdates } from './appUpdates'
import { settingsRunningLine } from './testBuildRows'

export function TestBuildsRow({ last }: SettingsRowProps) {
  const info = appUpdates?.channel.running() ?? { kind: 'main' }
  return (
    <Row
      lead={<SettingsGlyph glyph={ProofreadIcon} pigment="moss" />}
      title="Test builds"
      fact={settingsRunningLine(info, buildNumber)}
      chevron
      last={last}
      onPress={() => router.push('/settings/pull-requests')}
    />
  )
}
