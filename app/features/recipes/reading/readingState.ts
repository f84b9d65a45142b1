import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { NoteReading } from '@fendles/client/recipes/noteReadings'
import { foundLess } from '@fendles/core/recipes/service/rereadJob'
import { count } from '@fendles/core/wording/count'

type ReadingState = {
  /** "choose": the person has to choose what happens to the recipes that were found. */
  kind: 'reading' | 'choose' | 'over'
  line: string
}

export function readingState({ job, isLinked, isRead }: NoteReading): ReadingState {
  if (!job) return { kind: 'over', line: isRead ? SAVED : 'Its source was never read.' }
  const { status, error, issues, recipes } = job.content
  switch (status) {
    case 'queued':
    case 'running':
      return { kind: 'reading', line: RECIPE_WORDING.stillBeingRead }
    case 'incomplete':
      if (foundLess(job.content)) return { kind: 'over', line: issues[0]?.reason ?? NOT_READ }
      return { kind: 'choose', line: isLinked ? chooseOf(recipes.length) : REMOVED }
    case 'ready':
      return { kind: 'over', line: recipes.length > 0 ? SAVED : NOTHING_FOUND }
    case 'canceled':
      return { kind: 'over', line: 'The reading was canceled.' }
    case 'failed':
    case 'interrupted':
      return { kind: 'over', line: error ?? NOT_READ }
  }
}

export const NOT_READ = 'The source could not be read. Your note is still saved.'
const SAVED = 'What the note says is saved.'
const NOTHING_FOUND = 'No recipe was found in this note.'
const chooseOf = (found: number) => `${count(found, 'recipe')} found. Choose what to save.`
const REMOVED = 'You removed this recipe. The note still has it.'
