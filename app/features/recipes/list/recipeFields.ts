import { recipeTimeMinutes } from '@fendles/app/parts/recipes/shown/recipeTime'
import {
  attributesOf,
  sinceState,
  stateOf,
  type ThingField,
} from '@fendles/app/parts/things/list/thingFields'
import type { ThingInList } from '@fendles/app/parts/things/list/thingInList'
import { normalizeDietTags } from '@fendles/core/recipes/amounts/normalizeDietTags'
import { foldCuisine, MEAL_TYPES } from '@fendles/core/recipes/recipeTerms'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { startWithCapital } from '@fendles/core/values/startWithCapital'

/** The id of the list field that the search box filters by. */
export const SEARCH_TEXT_FIELD = 'words'

const TIMES = [
  { id: '30', label: 'Up to 30 min' },
  { id: '60', label: 'Up to an hour' },
  { id: 'long', label: 'Over an hour' },
]

export const recipeFields: readonly ThingField[] = [
  { ...stateOf('recipe'), none: 'Not made' },
  {
    id: 'time',
    kind: 'options',
    label: 'Time',
    options: TIMES,
    valuesOf(recipe) {
      const minutes = minutesOf(recipe)
      if (minutes === null) return []
      return minutes > 60 ? ['long'] : minutes > 30 ? ['60'] : ['30', '60']
    },
  },
  {
    id: 'meal',
    kind: 'options',
    label: 'Meal',
    options: MEAL_TYPES.map((id) => ({ id, label: startWithCapital(id) })),
    valuesOf: (recipe) => asList(attributesOf(recipe, 'recipe').mealType),
  },
  {
    id: 'cuisine',
    kind: 'options',
    label: 'Cuisine',
    valuesOf: (recipe) => asList(foldCuisine(attributesOf(recipe, 'recipe').cuisine)),
  },
  {
    id: 'diet',
    kind: 'options',
    label: 'Diet',
    valuesOf: (recipe) =>
      normalizeDietTags(attributesOf(recipe, 'recipe').dietary ?? []).map(startWithCapital),
  },
  {
    id: SEARCH_TEXT_FIELD,
    kind: 'words',
    label: 'Contains',
    valuesOf: (recipe) => [
      recipe.name,
      // Recipes without versions store their ingredients in their attributes.
      ...(recipe.ingredients ??
        (attributesOf(recipe, 'recipe').ingredients ?? []).map(({ text }) => text)),
      pageOf(attributesOf(recipe, 'recipe').sourceUrl),
    ],
  },
  { id: 'minutes', kind: 'number', label: 'Time', sort: 'Total time', valueOf: minutesOf },
  sinceState('made', 'Last made'),
  {
    id: 'times_made',
    kind: 'number',
    label: 'Times made',
    sort: 'Times made',
    valueOf: (recipe) => timesMade(recipe) || null,
  },
]

export function minutesOf(recipe: ThingInList): number | null {
  return recipeTimeMinutes(attributesOf(recipe, 'recipe'))
}

export function timesMade(recipe: ThingInList): number {
  return recipeMadeCount({ state: recipe.state, attributes: attributesOf(recipe, 'recipe') })
}

/** The website and path: "soups.example/leek-tart". */
function pageOf(address = ''): string {
  return address.replace(/^\s*[a-z][a-z\d+.-]*:\/\/(www\.)?/i, '').replace(/[?#].*$/s, '')
}

function asList(value: string | null | undefined): string[] {
  return value ? [value] : []
}
