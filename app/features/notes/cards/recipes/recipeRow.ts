import { recipeFacts } from '@fendles/app/parts/recipes/recipeFacts'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { RecipeSummary } from '@fendles/app/parts/recipes/useRecipeSummaries'
import { safeLink } from '@fendles/app/parts/things/thingUrl'
import { urlHost } from '@fendles/core/links/webAddress'
import type { IngredientArtId } from '@fendles/core/recipes/artwork/paintings'
import { recipeVideoNotice } from '@fendles/core/recipes/records/recipeVideoNotice'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { factLine } from '@fendles/core/wording/factLine'
import { pictureOfSource } from '../source/pictureOfSource'
import type { ThingView } from '../things/thingView'

export type RecipeOnCard = {
  view: ThingView
  state: 'ready' | 'reading' | 'unread'
  name: string | null
  isMade: boolean
  /** Facts about the recipe, or why it hasn't been read. Null while it is being read. */
  line: string | null
  /** The recipe can't be read because AI processing is off. */
  waitsForAi: boolean
  /** Where to find a recipe that isn't written in the post itself. */
  creator: { label: string; url: string } | null
  canTryAgain: boolean
  picture: string | null
  /** Null until the ingredients are known. Empty if the recipe couldn't be read. */
  paintings: readonly IngredientArtId[] | null
  spokenLabel: string
}

type Context = {
  source: NoteSource | null
  /** Undefined until the summary has been read, and for recipes that aren't saved. */
  summary: RecipeSummary | undefined
  isAiOff: boolean
  /** The recipe's name if it has none of its own. */
  noteTitle: string | null
  /** The person has asked to read the recipe again, and the server hasn't answered yet. */
  isAskedAgain: boolean
}

export function recipeRow(view: ThingView, context: Context): RecipeOnCard {
  const { saved } = view.thing
  const title = view.title.trim() || view.thing.named?.match?.title?.trim()
  const name = title || context.noteTitle?.trim() || null
  const row = {
    view,
    name,
    isMade: false,
    waitsForAi: false,
    creator: null,
    canTryAgain: false,
    picture: pictureOfSource(context.source),
  }
  if (saved?.attributes.kind === 'recipe') {
    const isMade = recipeMadeCount(saved) > 0
    const { summary } = context
    const { energy } = summary ?? {}
    const facts = factLine([
      recipeFacts({
        ...saved.attributes,
        ...(summary?.servings && { servings: summary.servings }),
      }),
      energy && `${energy} kcal`,
      otherSite(saved.attributes.sourceUrl, context.source),
    ])
    return {
      ...row,
      state: 'ready',
      isMade,
      line: facts,
      picture: thingPictureUrl(saved.attributes) ?? row.picture,
      paintings: summary?.paintings ?? null,
      spokenLabel: [name, isMade && RECIPE_WORDING.madeWord, facts].filter(Boolean).join(', '),
    }
  }
  const isOnItsWay = view.state === 'looking' || context.isAskedAgain
  const state = isOnItsWay ? 'reading' : 'unread'
  const unready = { ...row, state, paintings: isOnItsWay ? null : [] } as const
  if (context.isAiOff) {
    const line = RECIPE_WORDING.aiOff
    return { ...unready, line, waitsForAi: true, spokenLabel: spokenOf(name, line) }
  }
  if (isOnItsWay) {
    const spokenLabel = spokenOf(name, RECIPE_WORDING.stillBeingRead)
    return { ...unready, line: null, spokenLabel }
  }
  const why = whyUnread(view, context.source)
  return { ...unready, ...why, spokenLabel: spokenOf(name, why.line) }
}

/** Recipes are only read while AI processing is on. */
export function isReading({ state, waitsForAi }: RecipeOnCard): boolean {
  return state === 'reading' && !waitsForAi
}

function spokenOf(name: string | null, state: string): string {
  return name ? `${name}, ${state}` : state
}

/** Null if the recipe is from the same site as the note. */
function otherSite(sourceUrl: string | undefined, source: NoteSource | null): string | null {
  const site = urlHost(sourceUrl)
  return site === urlHost(source?.url) ? null : site
}

function whyUnread({ thing: { named } }: ThingView, source: NoteSource | null) {
  const { videoReason, notInSave, creator, creatorUrl } = named?.match ?? {}
  // A photo can't be read again by itself, only together with the note's other pictures.
  const isFromPhoto = named?.at?.photo !== undefined
  if (videoReason) {
    const { sentence, buttons } = recipeVideoNotice(videoReason, source?.platform ?? null)
    const canTryAgain = buttons.includes('retry') && !isFromPhoto
    return { line: sentence, creator: null, canTryAgain }
  }
  if (!notInSave) {
    return { line: RECIPE_WORDING.couldntRead, creator: null, canTryAgain: !isFromPhoto }
  }
  const isPost = source !== null && source.platform !== 'web'
  const url = safeLink(creatorUrl)
  return {
    line: `This ${isPost ? 'post' : 'page'} has no recipe written in it`,
    creator: url && creator?.trim() ? { label: `Open ${creator.trim()}`, url } : null,
    canTryAgain: false,
  }
}
