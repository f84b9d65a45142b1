import { isoNow } from '@fendles/core/dates/rowTime'
import type { ThingId } from '@fendles/core/ids/recordId'
import { newSession } from '@fendles/core/recipes/reader/cookedRecipe'
import type { ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { wholeBatch } from '@fendles/core/recipes/records/recipeServings'
import type { RecipeRecordContent } from '@fendles/core/recipes/records/recordContents'
import { writeRecipeRecord } from '../recipes/recipeRecords'
import { storedRecipe } from '../recipes/storedRecipe'
import type { AccountRows } from '../storage/accountRows'
import type { SampleClock } from './sampleClock'
import { sampleId, sampleThingId } from './sampleOperations'
import type { SampleThing } from './sampleTypes'

/** Adds past cooking sessions, an unfinished one, and the part of the video for each step. */
export function cookRecipe(rows: AccountRows, thing: SampleThing, clock: SampleClock): void {
  const { film, cookedUntil, made = [] } = thing
  if (!film && !cookedUntil && made.length === 0) return
  const recipeId = sampleThingId(thing)
  const write = (id: string, content: RecipeRecordContent) =>
    writeRecipeRecord({ rows, now: isoNow() }, recipeId, { id, content })

  const read = readyRecipe(rows, recipeId)
  const steps = read.original.steps.map((step) => {
    const scene = film?.steps.find(({ line }) => step.text.includes(line))
    const [startSeconds = 0, endSeconds = 0] = scene?.seconds ?? []
    const mediaId = sampleId(`file ${film?.file}`)
    return scene ? { ...step, video: { mediaId, startSeconds, endSeconds } } : step
  })
  if (film) write(read.id, { ...read.original, steps })

  const ready = readyRecipe(rows, recipeId)
  const { id, recipe, selection, personalChanges } = ready
  const chosen = selection ?? wholeBatch(id, recipe.yield)
  const changes = personalChanges.filter(({ content }) => content.sourceRevisionId === id)
  for (const { daysAgo, note } of made) {
    const { cookingServings, batchScale } = chosen
    write(sampleId(`made ${recipeId} ${daysAgo}`), {
      kind: 'occurrence',
      sourceRevisionId: id,
      personalChanges: changes,
      sessionChanges: [],
      sessionId: null,
      occurredAt: clock.moment(-daysAgo, '18:00'),
      cookingServings,
      batchScale,
      note,
    })
  }
  const stepId = cookedUntil && recipe.steps[cookedUntil - 1]?.id
  if (!stepId) return
  write(sampleId(`cook ${recipeId}`), { ...newSession(ready), currentStepId: stepId })
}

function readyRecipe(rows: AccountRows, recipeId: ThingId): ReadyRecipe {
  const recipe = storedRecipe(rows, recipeId)
  if (recipe?.status === 'ready') return recipe
  throw new Error(`The recipe ${recipeId} is ${recipe?.status}.`)
}
