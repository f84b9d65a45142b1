/*
 * Shows the nutrition page in a sheet, which stays empty until the recipe's status is `ready`.
 */
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import type { OpenedRecipe, OpenedVersion } from '../openedRecipe'
import { NutritionPage } from './NutritionPage'

type Props = { opened: OpenedRecipe; visible: boolean; onClose(): void }

export function NutritionSheet({ opened, visible, onClose }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      {hasVersion(opened) && <NutritionPage opened={opened} onClose={onClose} />}
    </AppSheet>
  )
}

/**
 * Narrows the type as well, because `NutritionPage` accepts nothing but an `OpenedVersion`.
 */
function hasVersion(opened: OpenedRecipe): opened is OpenedVersion {
  return opened.recipe.status === 'ready'
}
