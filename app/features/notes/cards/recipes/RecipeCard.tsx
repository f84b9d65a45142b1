import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { retriedRecipes, startRecipeReading } from '@fendles/app/parts/recipes/startRecipeReading'
import { typeInRecipe } from '@fendles/app/parts/recipes/typeInRecipe'
import { useRecipeSummaries } from '@fendles/app/parts/recipes/useRecipeSummaries'
import { notePageRead } from '@fendles/client/reads/notePage'
import { useSyncExternalStore } from 'react'
import { SeeAllRow } from '../kit/SeeAllRow'
import { useCappedRows } from '../kit/useCappedRows'
import type { NoteCardProps } from '../noteCardProps'
import { useNoteSource } from '../source/useNoteSource'
import { useThingCard } from '../things/useThingCard'
import { LargeRecipe } from './LargeRecipe'
import { RecipeInRow } from './RecipeInRow'
import { recipeMenu } from './recipeMenu'
import { type RecipeOnCard, recipeRow } from './recipeRow'

export function RecipeCard(props: NoteCardProps) {
  const { noteId } = props
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const { views, onAction } = useThingCard({ ...props, kind: 'recipe' })
  const { data: source } = useNoteSource(noteId)
  const [note] = useRead(notePageRead(noteId)).data
  const askedAgain = useSyncExternalStore(retriedRecipes.subscribe, retriedRecipes.get)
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

  const propsOf = (row: RecipeOnCard) => {
    const { named, saved } = row.view.thing
    const tryAgain = () => void (named && startRecipeReading(client, noteId, named))
    return {
      row,
      onOpen: saved ? () => openThing(saved) : undefined,
      onTryAgain: tryAgain,
      onTypeIn: () =>
        void (named && typeInRecipe(client, { noteId, name: row.name, namedThingId: named.id })),
      menu: () => recipeMenu(row, { client, onAction, onTryAgain: tryAgain }),
    }
  }
  const [only] = rows
  if (only && rows.length === 1) return <LargeRecipe {...propsOf(only)} />
  return (
    <>
      {shown.map((row, index) => (
        <RecipeInRow key={row.view.thing.key} {...propsOf(row)} last={index === shown.length - 1} />
      ))}
      {seeAll && <SeeAllRow {...seeAll} />}
    </>
  )
}
