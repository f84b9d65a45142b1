import { SparklesIcon } from '@fendles/design/glyphs/icons'
import { openPage } from '../../base/frame/navigation/openPage'
import { useAiConsent } from '../../base/person/aiConsent'
import { useMe } from '../../base/person/personRecord'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'

export function LibrarianRow({ last }: SettingsRowProps) {
  const nightsOn = useMe().data?.librarianEnabled
  const isAiOff = useAiConsent() === 'off'
  return (
    <SettingsLinkRow
      glyph={SparklesIcon}
      pigment="amethyst"
      title="Librarian"
      fact="Keeps your library in order"
      trailing={isAiOff ? 'AI off' : nightsOn === false ? 'Nights off' : undefined}
      last={last}
      onPress={() => openPage('/settings/librarian')}
    />
  )
}
