import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import type { RecipeSheet } from '../../../parts/recipes/openRecipe'
import { EditSheet } from '../edit/EditSheet'
import type { OpenedRecipe } from '../openedRecipe'
import { RecoverySheet } from '../review/RecoverySheet'
import { CarrySheet } from '../versions/CarrySheet'
import { VersionsSheet } from '../versions/VersionsSheet'

type Props = {
  opened: OpenedRecipe
  sheet: RecipeSheet | null
  onOpen(sheet: RecipeSheet): void
  onClose(): void
}

/** What opens over a recipe's page, one at a time. */
export function RecipeSheets({ opened, sheet, onOpen, onClose }: Props) {
  // Changes were made to several versions: only the person knows which one they mean.
  const mustChoose = opened.recipe.status === 'choose'
  const seeChanges = () => {
    onClose()
    afterSheetDismissed(() => onOpen('carry'))
  }
  const sheetOf = (name: RecipeSheet) => ({
    opened,
    visible: !mustChoose && sheet === name,
    onClose,
  })
  return (
    <>
      <EditSheet {...sheetOf('edit')} />
      <RecoverySheet {...sheetOf('recovery')} />
      <CarrySheet {...sheetOf('carry')} />
      <VersionsSheet
        {...sheetOf('versions')}
        visible={mustChoose || sheet === 'versions'}
        mustChoose={mustChoose}
        onSeeChanges={seeChanges}
      />
    </>
  )
}
