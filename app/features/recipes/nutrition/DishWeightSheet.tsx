import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { changesOf } from '@fendles/core/recipes/reader/guardedChange'
import {
  recipeCookingVersion,
  withValidFinishedWeight,
} from '@fendles/core/recipes/records/recipeCookingVersion'
import { pageSelection } from '@fendles/core/recipes/shown/pageServings'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import type { OpenedVersion } from '../openedRecipe'
import { whyNotSaved } from '../whyNotSaved'
import { WeightForm } from './WeightForm'

type Props = { opened: OpenedVersion; visible: boolean; onClose(): void }

/** Asks what the finished dish weighs: often less than its ingredients, as water evaporates. */
export function DishWeightSheet({ opened, visible, onClose }: Props) {
  const { recipe, reader, thing } = opened
  const { id: sourceRevisionId, original: base, selectionRow } = recipe
  const personalChanges = changesOf(recipe)
  // A weight only counts for the batch size and the recipe for which it was entered.
  const selection = withValidFinishedWeight(pageSelection(recipe), personalChanges)
  const { batchScale, finishedWeight } = selection

  async function save(grams: number | null): Promise<void> {
    const cooked = { sourceRevisionId, batchScale, personalChanges, sessionChanges: [] }
    const weight = grams && { grams, batchScale, recipeVersion: recipeCookingVersion(cooked) }
    const saving = reader.updateSelection(thing.thingId, {
      base,
      personalChanges,
      selection: { ...selection, finishedWeight: weight || null },
      expectedSelection: selectionRow && { id: selectionRow.id, revision: selectionRow.revision },
    })
    if (await succeedsOrShowsError(saving, whyNotSaved)) onClose()
  }
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <WeightForm
        title="The finished dish"
        grams={finishedWeight?.grams ?? null}
        onSave={save}
        onForget={finishedWeight ? () => save(null) : undefined}
        onCancel={onClose}
      />
    </AppSheet>
  )
}
