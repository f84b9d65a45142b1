import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { succeedsOrTells } from '@fendles/app/base/frame/succeedsOrTells'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { openRecipe } from '@fendles/app/parts/recipes/openRecipe'
import {
  recipesAskedAgain,
  startRecipeReading,
} from '@fendles/app/parts/recipes/startRecipeReading'
import { useRecipeSummaries } from '@fendles/app/parts/recipes/useRecipeSummaries'
import { notePageRead } from '@fendles/client/reads/notePage'
import { startRecipeByHand } from '@fendles/client/writes/recipes/startRecipeByHand'
import { failure } from '@fendles/core/wording/failure'
import { useSyncExternalStore } from 'react'
import { SeeAllRow } from '../kit/SeeAllRow'
import { useCappedRows } from '../kit/useCappedRows'
import type { NoteCardProps } from '../noteCardProps'
import { useNoteSource } from '../source/useNoteSource'
import { useThingCard } from '../things/useThingCard'
import { LargeRecipe } from './LargeRecipe'
import { RecipeInRow } from './RecipeInRow'
import { recipeMenu } from './recipeMenu'
import { type RecipeRow, recipeRow } from './recipeRow'

/** The recipes of a note: one with its picture, several as rows. */
export function RecipeCard(props: NoteCardProps) {
  const { noteId } = props
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const { views, onAction } = useThingCard({ ...props, kind: 'recipe' })
  const { data: source } = useNoteSource(noteId)
  const [note] = useRead(notePageRead(noteId)).data
  const askedAgain = useSyncExternalStore(recipesAskedAgain.subscribe, recipesAskedAgain.get)
  const summaries = useRecipeSummaries(
    views.flatMap(({ thing: { saved } }) => saved?.thingId ?? []),
  )
  const rows = views.map((view) => {
    const { named, saved } = view.thing
    return recipeRow(view, {
      source,
      isAiOff,
      noteTitle: note?.title ?? null,
      summary: saved ? summaries.get(saved.thingId) : undefined,
      isAskedAgain: named !== null && askedAgain.get(named.id) === named.updatedAt,
    })
  })
  const { shown, seeAll } = useCappedRows(rows)

  async function typeIn(name: string | null, namedThingId: string): Promise<void> {
    const recipe = { noteId, name: name ?? 'Recipe', namedThingId }
    const starting = client.write(startRecipeByHand, recipe)
    if (await succeedsOrTells(starting, failure({ verb: 'start', object: 'the recipe' }))) {
      openRecipe(await starting, 'edit')
    }
  }

  const propsOf = (row: RecipeRow) => {
    const { named, saved } = row.view.thing
    const tryAgain = () => void (named && startRecipeReading(client, noteId, named))
    return {
      row,
      onOpen: saved ? () => openThing(saved) : undefined,
      onTryAgain: tryAgain,
      onTypeIn: () => void (named && typeIn(row.name, named.id)),
      menu: () => recipeMenu(row, { client, onAction, onTryAgain: tryAgain }),
    }
  }
  const [only] = rows
  if (only && rows.length === 1) return <LargeRecipe {...propsOf(only)} />
  return (
    <>
      {shown.map((row, at) => (
        <RecipeInRow key={row.view.thing.key} {...propsOf(row)} last={at === shown.length - 1} />
      ))}
      {seeAll && <SeeAllRow {...seeAll} />}
    </>
  )
}
