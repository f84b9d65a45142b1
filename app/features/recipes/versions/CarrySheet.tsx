import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { carrySheetRows } from '@fendles/core/recipes/service/carrySheetRows'
import { CARRY_WORDING } from '@fendles/core/recipes/service/carryWording'
import { SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useEffect, useEffectEvent, useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { whyNotSaved } from '../whyNotSaved'
import { CarriedChange } from './CarriedChange'

type Props = { opened: OpenedRecipe; visible: boolean; onClose(): void }

/** Asks about each of the person's changes that didn't fit a newer version of the recipe. */
export function CarrySheet({ opened, visible, onClose: onClosed }: Props) {
  const { thing, recipe, reader } = opened
  const recipeId = thing.thingId
  const [isBusy, setIsBusy] = useState(false)
  const [picking, setPicking] = useState<string | null>(null)
  const onClose = () => {
    setPicking(null)
    onClosed()
  }
  const { rows, goBackTo } =
    recipe.status === 'ready'
      ? carrySheetRows({
          records: recipe.state.records,
          shownVersionId: recipe.id,
          shown: recipe.recipe,
        })
      : { rows: [], goBackTo: null }

  async function answer(give: () => Promise<unknown>): Promise<boolean> {
    setIsBusy(true)
    const isAnswered = await succeedsOrShowsError(give(), whyNotSaved)
    setIsBusy(false)
    if (isAnswered) setPicking(null)
    return isAnswered
  }
  const add = (changeId: string, targetId?: string) =>
    answer(() => reader.answerCarryChange(recipeId, { changeId, answer: 'added', targetId }))
  async function goBack(earlierId: string): Promise<void> {
    if (await answer(() => reader.goBackToEarlierReading(recipeId, earlierId))) onClose()
  }

  const isAllAnswered = visible && rows.length === 0 && !isBusy
  const finish = useEffectEvent(onClose)
  useEffect(() => {
    if (isAllAnswered) finish()
  }, [isAllAnswered])

  return (
    <AppSheet visible={visible} onClose={onClose} busy={isBusy}>
      <SheetShell
        variant="question"
        title={CARRY_WORDING.sheetTitle}
        testID="carry-sheet"
        buttons={
          goBackTo === null
            ? []
            : [
                {
                  label: CARRY_WORDING.goBack,
                  variant: 'secondary',
                  enabled: !isBusy,
                  onPress: () => goBack(goBackTo),
                  testID: 'carry-go-back',
                },
              ]
        }
      >
        {rows.map((row) => (
          <CarriedChange
            key={row.changeId}
            row={row}
            isBusy={isBusy}
            isPicking={picking === row.changeId}
            onPick={(isPicking) => setPicking(isPicking ? row.changeId : null)}
            onAdd={(lineId) => add(row.changeId, lineId)}
            onLetGo={() =>
              answer(() =>
                reader.answerCarryChange(recipeId, { changeId: row.changeId, answer: 'let_go' }),
              )
            }
          />
        ))}
      </SheetShell>
    </AppSheet>
  )
}
