import { showMessage } from '@fendles/app/base/frame/appMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useUnsavedEdits } from '@fendles/app/base/frame/useUnsavedEdits'
import { changesOf } from '@fendles/core/recipes/reader/guardedChange'
import type { ChosenFood } from '@fendles/core/recipes/records/recordContents'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { ACTION } from '@fendles/core/wording/action'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useInnerPage } from '@fendles/design/sheets/useInnerPage'
import { useState } from 'react'
import type { OpenedVersion } from '../openedRecipe'
import { whyNotSaved } from '../whyNotSaved'
import { FoodSearch } from './FoodSearch'
import type { FoodRow } from './foodRows'
import { type FoodPage, IngredientFoodView } from './IngredientFoodView'
import { PackageForm } from './PackageForm'
import { WeightForm } from './WeightForm'

type Props = {
  opened: OpenedVersion
  /** Null closes the sheet. */
  row: FoodRow | null
  onClose(): void
}

/** Shows the food that an ingredient was matched to, and lets the person correct it. */
export function IngredientFoodSheet({ opened, row, onClose }: Props) {
  const shown = useLastValueWhileClosing(row !== null, row)
  const edits = useUnsavedEdits()
  const close = () => edits.discardAfterAsking(onClose)
  return (
    <AppSheet visible={row !== null} busy={edits.hasEdits} onClose={close} hideHandle>
      {shown && (
        <Pages
          key={shown.ingredient.id}
          opened={opened}
          row={shown}
          edits={edits}
          onClose={onClose}
        />
      )}
    </AppSheet>
  )
}

type PagesProps = Props & { row: FoodRow; edits: ReturnType<typeof useUnsavedEdits> }

function Pages({ opened, row, edits, onClose }: PagesProps) {
  const { recipe, reader, thing } = opened
  const { ingredient, grams, name, food } = row
  const [page, setPage] = useState<FoodPage | 'overview'>('overview')
  const toOverview = () => setPage('overview')
  const leavePage = () => edits.discardAfterAsking(toOverview)
  useInnerPage(page !== 'overview', leavePage)
  // A change is refused if the recipe no longer matches what the person saw.
  const seen = { sourceRevisionId: recipe.id, ingredient, personalChanges: changesOf(recipe) }

  async function save(saving: Promise<unknown>): Promise<boolean> {
    const isSaved = await succeedsOrShowsError(saving, whyNotSaved)
    if (isSaved) toOverview()
    return isSaved
  }
  const saveFood = (chosen: ChosenFood) =>
    reader.saveIngredientFood(thing.thingId, { ...seen, food: chosen })
  async function choose(chosen: ChosenFood): Promise<void> {
    const isSaved = await save(saveFood(chosen))
    // Nobody wants to type the values from a package twice.
    if (!isSaved || food?.type !== 'package' || chosen.type === 'package') return
    const undo = () => succeedsOrShowsError(saveFood(food), whyNotSaved)
    showMessage({
      kind: 'receipt',
      text: 'Removed the values from its package',
      action: { label: ACTION.undo, onPress: undo },
    })
  }

  switch (page) {
    case 'overview':
      return (
        <IngredientFoodView
          row={row}
          onOpen={setPage}
          onUnknown={() => choose({ type: 'unknown' })}
          onCups={(convention) =>
            save(reader.setIngredientVolumeConvention(thing.thingId, { ...seen, convention }))
          }
          onClose={onClose}
        />
      )
    case 'search':
      return <FoodSearch ingredientName={name} onPick={choose} onCancel={toOverview} />
    case 'package':
      return (
        <PackageForm
          name={name}
          food={food?.type === 'package' ? food : null}
          onEdits={edits.onEdits}
          onSave={choose}
          onCancel={leavePage}
        />
      )
    case 'weight': {
      const batchScale = pageServings(recipe).scale
      return (
        <WeightForm
          title={row.ingredientText}
          grams={grams}
          onSave={(weighed) =>
            save(
              reader.saveIngredientWeight(thing.thingId, { ...seen, grams: weighed, batchScale }),
            )
          }
          onCancel={toOverview}
        />
      )
    }
  }
}
