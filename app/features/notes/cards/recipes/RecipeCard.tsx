import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { cookAction } from '@fendles/app/parts/recipes/cook/cookAction'
import { markMade } from '@fendles/app/parts/recipes/markMade'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { retriedRecipes, startRecipeReading } from '@fendles/app/parts/recipes/startRecipeReading'
import { typeInRecipe } from '@fendles/app/parts/recipes/typeInRecipe'
import { useRecipeSummaries } from '@fendles/app/parts/recipes/useRecipeSummaries'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { notePageRead } from '@fendles/client/reads/notes/notePage'
import { CheckIcon, SyncIcon, UndoIcon } from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { useSyncExternalStore } from 'react'
import { SeeAllRow } from '../kit/SeeAllRow'
import { useCappedRows } from '../kit/useCappedRows'
import type { NoteCardProps } from '../noteCardProps'
import { useNoteSource } from '../source/useNoteSource'
import type { MenuAction } from '../things/thingActions'
import { thingCardMenu } from '../things/thingCardMenu'
import { useThingCard } from '../things/useThingCard'
import { LargeRecipe } from './LargeRecipe'
import { RecipeInRow } from './RecipeInRow'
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
      // The server changes `updatedAt` when it answers.
      isAskedAgain: named !== null && askedAgain.get(named.id) === named.updatedAt,
    })
  })
  const { shown, seeAll } = useCappedRows(rows)

  const propsOf = (row: RecipeOnCard) => {
    const { named, saved } = row.view.thing
    const onTryAgain = () => void (named && startRecipeReading(client, noteId, named))
    const tryAgain = { label: RECIPE_WORDING.tryAgain, glyph: SyncIcon, onPress: onTryAgain }
    return {
      row,
      onOpen: saved ? () => openThing(saved) : undefined,
      onTryAgain,
      onTypeIn: () =>
        void (named && typeInRecipe(client, { noteId, name: row.name, namedThingId: named.id })),
      menu: () => [
        [...savedActions(row, client), ...(row.canTryAgain ? [tryAgain] : [])],
        ...thingCardMenu(row.view, noteActions(row), onAction),
      ],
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

function savedActions({ view, isMade }: RecipeOnCard, client: LibraryClient): HoldMenuAction[] {
  const { saved } = view.thing
  if (!saved) return []
  return [
    cookAction(saved.thingId),
    {
      label: isMade ? RECIPE_WORDING.notMade : RECIPE_WORDING.madeIt,
      glyph: isMade ? UndoIcon : CheckIcon,
      onPress: () => void markMade(client, saved.thingId, { isMade: !isMade }),
    },
  ]
}

function noteActions({ view, state }: RecipeOnCard): MenuAction[] {
  return [
    ...(state === 'ready' ? (['add'] as const) : []),
    ...(state === 'ready' && view.url ? (['copy'] as const) : []),
    ...(view.range ? (['show'] as const) : []),
    'remove',
  ]
}
