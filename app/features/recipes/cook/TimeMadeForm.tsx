import { DayCalendar } from '@fendles/app/base/dates/pickers/DayCalendar'
import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { type ReportEdits, useReportEdits } from '@fendles/app/base/frame/useUnsavedEdits'
import { clockNow } from '@fendles/app/base/platform/clock/clock'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { ServingsStepper } from '@fendles/app/parts/recipes/ServingsStepper'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { newId } from '@fendles/core/ids/recordId'
import { changesOf } from '@fendles/core/recipes/reader/guardedChange'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { wholeBatch } from '@fendles/core/recipes/records/recipeServings'
import { type Occurrence, RECIPE_LIMITS } from '@fendles/core/recipes/records/recordContents'
import { dayInstant } from '@fendles/core/tasks/taskDay'
import { SheetShell } from '@fendles/design'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { OpenedRecipe } from '../openedRecipe'
import { whyNotSaved } from '../whyNotSaved'

export type MadeEntry = { id: string; revision: number; content: Occurrence }

type Props = {
  opened: OpenedRecipe
  /** Null to add a new entry. */
  entry: MadeEntry | null
  onEdits: ReportEdits
  /** Called when the entry was saved or removed. */
  onDone(): void
  onCancel(): void
}

export function TimeMadeForm({ opened, entry, onEdits, onDone, onCancel }: Props) {
  const { reader, recipe, thing } = opened
  const recipeId = thing.thingId
  const zone = useActiveTimezone()
  const today = dayKeyInZone(clockNow(), zone)
  const batch = entry?.content ?? selectionOf(recipe)
  const [initial] = useState({
    day: entry ? dayKeyInZone(entry.content.occurredAt, zone) : today,
    servings: batch?.cookingServings ?? null,
    note: entry?.content.note ?? '',
  })
  const [day, setDay] = useState(initial.day)
  const [servings, setServings] = useState(initial.servings)
  const [note, setNote] = useState(initial.note)
  const isChanged = day !== initial.day || servings !== initial.servings || note !== initial.note
  useReportEdits(isChanged, onEdits)

  async function save(): Promise<void> {
    const made = {
      occurredAt: madeAt(day, zone, entry?.content.occurredAt ?? null),
      note: note.trim() || null,
    }
    const saving = entry ? change(entry, made) : add(made)
    if (await succeedsOrShowsError(saving, whyNotSaved)) onDone()
  }

  type Made = Pick<Occurrence, 'occurredAt' | 'note'>

  function change({ id, revision, content }: MadeEntry, made: Made): Promise<unknown> {
    const changed = { ...made, ...batchFor(content, servings) }
    return reader.updateOccurrence(recipeId, {
      occurrenceId: id,
      expectedRevision: revision,
      ...changed,
    })
  }

  async function add(made: Made): Promise<void> {
    const selection = selectionOf(recipe)
    if (recipe.status !== 'ready' || !selection)
      throw new RecipeRuleError(RECIPE_WORDING.saveFailed)
    const occurrenceId = newId()
    const cooked = { base: recipe.original, personalChanges: changesOf(recipe), selection }
    await reader.recordCook(recipeId, { occurrenceId, ...cooked, ...made })
    // `recordCook` only accepts the servings that the recipe shows, so correct them afterwards.
    if (servings === selection.cookingServings) return
    const changed = { ...made, ...batchFor(selection, servings) }
    await reader.updateOccurrence(recipeId, { occurrenceId, expectedRevision: 1, ...changed })
  }

  async function remove({ id: occurrenceId }: MadeEntry): Promise<void> {
    const removed = await changeWithMessage({
      change: () => reader.changeOccurrence(recipeId, { occurrenceId, type: 'remove' }),
      undo: () => reader.changeOccurrence(recipeId, { occurrenceId, type: 'restore' }),
      did: 'Removed',
      failed: whyNotSaved,
    })
    if (removed !== null) onDone()
  }

  return (
    <SheetShell
      variant="editor"
      title={entry ? 'Made on' : 'Add a time'}
      headerAction={entry ? { label: 'Remove', onPress: () => void remove(entry) } : undefined}
      buttons={[
        { label: 'Save', onPress: save },
        { label: 'Cancel', variant: 'secondary', onPress: onCancel },
      ]}
      testID="time-made-form"
    >
      <View style={styles.body}>
        <DayCalendar day={day} today={today} lastDay={today} onPick={setDay} />
        {servings !== null && (
          <View style={styles.servings}>
            <ServingsStepper servings={servings} onChange={setServings} />
          </View>
        )}
        <SheetField
          label="Note"
          multiline
          value={note}
          onChangeText={setNote}
          maxLength={RECIPE_LIMITS.text}
          testID="time-made-note"
        />
      </View>
    </SheetShell>
  )
}

/** The servings chosen on the recipe's page, or otherwise those of the recipe. */
function selectionOf(recipe: OpenedRecipe['recipe']) {
  if (recipe.status !== 'ready') return null
  return recipe.selection ?? wholeBatch(recipe.id, recipe.recipe.yield)
}

/** Noon on that day, but never in the future. Keeps the previous time if the day hasn't changed. */
function madeAt(day: string, zone: string, previous: string | null): string {
  if (previous !== null && dayKeyInZone(previous, zone) === day) return previous
  const noon = Date.parse(dayInstant({ dueOn: day, dueTime: '12:00' }, zone) ?? day)
  return new Date(Math.min(noon, clockNow())).toISOString()
}

type Batch = Pick<Occurrence, 'cookingServings' | 'batchScale'>

function batchFor({ cookingServings, batchScale }: Batch, servings: number | null): Batch {
  if (!cookingServings || !servings) return { cookingServings, batchScale }
  return { cookingServings: servings, batchScale: (batchScale * servings) / cookingServings }
}

const styles = StyleSheet.create({
  body: { gap: space.s4, paddingHorizontal: layout.gutter, paddingTop: space.s3 },
  servings: { alignItems: 'center' },
})
