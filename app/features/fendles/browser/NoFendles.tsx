import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'

/** Stands where fendles would, until the person makes the first one. */
export function NoFendles({ onCreate }: { onCreate(): void }) {
  return (
    <EmptyState
      glyph={FendlesIcon}
      headline="No fendles yet"
      line="A fendle keeps notes that belong together: a trip, a project, the garden."
      action={{ label: 'New fendle', onPress: onCreate }}
    />
  )
}
