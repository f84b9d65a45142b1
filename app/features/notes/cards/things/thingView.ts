import type { Moment } from '@fendles/app/base/dates/useMoment'
import { markdownLink } from '@fendles/app/parts/notes/addedText'
import { thingFacts } from '@fendles/app/parts/things/thingFacts'
import { siteLetter } from '@fendles/app/parts/things/websiteWording'
import type { NamedThing } from '@fendles/client/reads/things/namedThings'
import type { ThingOnNote } from '@fendles/client/reads/things/thingsOnNote'
import type { ThingId } from '@fendles/core/ids/recordId'
import { formatSeekLink } from '@fendles/core/links/momentLinks'
import { urlHost } from '@fendles/core/links/webAddress'
import { usableLink } from '@fendles/core/named-things/usableLink'
import { lineText } from '@fendles/core/note-text/lineText'
import { plainText } from '@fendles/core/note-text/plainText'
import { textNodes } from '@fendles/core/note-text/textNodes'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import { aiOff } from '@fendles/core/wording/aiOff'
import { factLine } from '@fendles/core/wording/factLine'
import { formatClock, spokenMoment } from '@fendles/core/wording/formatClock'
import { namedThingText } from '../../additions/namedThingText'
import type { ThingCardKind } from '../noteCardKinds'
import type { NoteThing } from './noteThings'
import { type OutsideLink, outsideLink } from './outsideLink'
import { pageFacts } from './pageFacts'
import { rangeInNote } from './rangeInNote'
import {
  foundUrl,
  type SpecialThing,
  specialThing,
  type ThingState,
  thingState,
} from './thingState'

export type ThingView = {
  thing: NoteThing
  state: ThingState
  /** The thing's link isn't being looked up, because AI processing is off. */
  waitsForAi: boolean
  title: string
  /** The second line. `lead` says that this may be the wrong link. */
  line: { lead: string | null; text: string | null }
  picture: ShownPicture
  /** The moment in the note's video at which the thing is mentioned. */
  mention: { link: string; label: string; spokenLabel: string } | null
  special: SpecialThing | null
  /** "Open" leads to the page of this saved thing. */
  page: { thingId: ThingId; kind: ThingKind } | null
  outside: OutsideLink | null
  /** What "Open" opens if there is no saved thing: a link, a phone number or an email address. */
  url: string | null
  /** The Markdown that "Add to note" inserts. */
  addedText: string
  /** `addedText` contains a link that was found or confirmed. */
  isSure: boolean
  /** The link can't be rejected, because the note or one of its photos contains it. */
  isWritten: boolean
  range: CharRange | null
  spokenLabel: string
}

type ShownPicture =
  | { kind: 'picture'; url: string; duration: string | null }
  | { kind: 'site'; letter: string }
  | { kind: 'glyph'; glyph: 'kind' | 'broken' | SpecialThing['kind'] }
  | { kind: 'looking' }

export type ThingContext = Moment & {
  noteContent: string
  /** Null if the note wasn't made from a video. */
  videoUrl: string | null
  isAiOff: boolean
}

export function hasCover(cardKind: ThingCardKind): boolean {
  return cardKind === 'book' || cardKind === 'film_show'
}

export function thingView(thing: NoteThing, context: ThingContext): ThingView {
  if (thing.named === null) return savedView(thing, thing.saved, context)
  // The saved recipe has more details than the page that was found for its name.
  return thing.saved && thing.cardKind === 'recipe'
    ? savedView(thing, thing.saved, context)
    : namedView(thing, thing.named, context)
}

/** Describes a thing by what the library knows about it, not by what was found for its name in the note. */
function savedView(thing: NoteThing, saved: ThingOnNote, context: ThingContext): ThingView {
  const url = savedLink(saved)
  const facts = factsOf(saved, context)
  return {
    thing,
    state: 'found',
    waitsForAi: false,
    title: saved.name,
    line: { lead: null, text: facts },
    picture: savedPicture(saved) ?? sitePicture(thing, urlHost(url)),
    mention: null,
    special: null,
    page: saved,
    outside: outsideLink(saved),
    url,
    addedText: url ? markdownLink(saved.name, url) : lineText(textNodes(saved.name)),
    isSure: url !== null,
    isWritten: false,
    range: rangeInNote(context.noteContent, thing),
    spokenLabel: facts ? `${saved.name}, ${facts}` : saved.name,
  }
}

type LookupResult = {
  thing: NoteThing
  named: NamedThing
  state: ThingState
  special: SpecialThing | null
  site: string | null
}

function namedView(thing: NoteThing, named: NamedThing, context: ThingContext): ThingView {
  const state = thingState(named, thing.saved !== null) ?? 'none'
  const special = specialThing(named)
  const pageUrl = foundUrl(named)
  const site = named.match?.domain?.trim() || urlHost(pageUrl)
  const lookup = { thing, named, state, special, site }
  const title = titleOf(lookup)
  const line = lineOf(lookup, context)
  const isMatched = state === 'found' || state === 'possible'
  return {
    thing,
    state,
    waitsForAi: state === 'looking' && context.isAiOff,
    title,
    line,
    picture: pictureOf(lookup, context),
    mention: mentionOf(named, context),
    special,
    page: state === 'found' ? thing.saved : null,
    outside: thing.saved && state === 'found' ? outsideLink(thing.saved) : null,
    url: isMatched && (special || urlHost(pageUrl)) ? pageUrl : null,
    // Include the link even if it is only a possible match.
    addedText:
      state === 'possible' && pageUrl ? markdownLink(title, pageUrl) : namedThingText(named),
    isSure: state === 'found' && usableLink(named) !== null,
    isWritten:
      pageUrl !== null && (named.at?.photo !== undefined || context.noteContent.includes(pageUrl)),
    range: rangeInNote(context.noteContent, thing),
    spokenLabel: spokenOf(title, line, special),
  }
}

function titleOf({ thing: { saved }, named, state, special }: LookupResult): string {
  const saidAs = plainText(named.saidAs).trim()
  const matchTitle = named.match?.title?.trim()
  if (special?.kind === 'wifi') return special.network
  if (special) return matchTitle || saidAs || special.value
  if (state === 'found') return saved?.name || matchTitle || saidAs
  return (state === 'possible' && matchTitle) || saidAs
}

const SPECIAL_WORDING = { wifi: 'Wi-Fi', phone: 'Phone', email: 'Email' }

function lineOf(lookup: LookupResult, context: ThingContext): ThingView['line'] {
  const { state, special, site } = lookup
  if (state === 'possible') return { lead: 'Possible match', text: site }
  return {
    lead: null,
    text: special ? specialWording(lookup, special) : lineWording(lookup, context),
  }
}

function specialWording({ named }: LookupResult, { kind }: SpecialThing): string | null {
  const creator = kind !== 'wifi' && named.match?.creator
  return factLine([SPECIAL_WORDING[kind], creator, photoWording(named)])
}

function lineWording(
  { thing, named, state, site }: LookupResult,
  context: ThingContext,
): string | null {
  if (state === 'none') return isUnfinished(named) ? 'Not looked up yet' : 'No link found'
  if (state === 'looking') return context.isAiOff ? aiOff.line : 'Looking for the link…'
  const { match } = named
  const siteName = match?.site?.trim() || site
  const savedFacts = thing.saved && factsOf(thing.saved, context)
  const foundFacts = thing.saved ? null : pageFacts(named, context)
  return (
    savedFacts ??
    factLine(foundFacts ? [foundFacts, siteName] : [match?.creator, siteName, photoWording(named)])
  )
}

function photoWording({ at }: NamedThing): string | null {
  return at?.photo ? `In photo ${at.photo}` : null
}

function isUnfinished({ match }: NamedThing): boolean {
  return match?.noneReason === 'unfinished' || match?.noneReason === 'failed'
}

function pictureOf(
  { thing, named, state, special, site }: LookupResult,
  { isAiOff }: ThingContext,
): ShownPicture {
  if (special) return { kind: 'glyph', glyph: special.kind }
  if (state === 'looking') return isAiOff ? KIND_GLYPH : { kind: 'looking' }
  if (state === 'none') return isUnfinished(named) ? KIND_GLYPH : { kind: 'glyph', glyph: 'broken' }
  const { thumbnail, durationSec = thumbnail?.durationSec } = named.match ?? {}
  // Only load pictures from our own server. Any other address would tell that site who reads the note.
  if (thumbnail?.status !== 'stored' || !thumbnail.url)
    return (thing.saved && savedPicture(thing.saved)) ?? sitePicture(thing, site)
  const duration = named.kind === 'video' && durationSec ? formatClock(durationSec) : null
  return { kind: 'picture', url: thumbnail.url, duration }
}

const KIND_GLYPH: ShownPicture = { kind: 'glyph', glyph: 'kind' }

function savedPicture({ attributes }: ThingOnNote): ShownPicture | null {
  const icon = attributes.kind === 'website' ? attributes.iconUrl?.trim() : null
  const url = thingPictureUrl(attributes) ?? (icon || null)
  return url === null ? null : { kind: 'picture', url, duration: null }
}

function sitePicture(thing: NoteThing, site: string | null): ShownPicture {
  return site && !hasCover(thing.cardKind) ? { kind: 'site', letter: siteLetter(site) } : KIND_GLYPH
}

function mentionOf({ at }: NamedThing, { videoUrl }: ThingContext): ThingView['mention'] {
  if (videoUrl === null || at?.startSec === undefined) return null
  const { startSec } = at
  const link = formatSeekLink(videoUrl, startSec)
  const label = `Mentioned at ${formatClock(startSec)}`
  return { link, label, spokenLabel: `Mentioned at ${spokenMoment(startSec)}` }
}

const SPOKEN_KINDS = { wifi: 'Wi-Fi network', phone: 'Phone number', email: 'Email address' }

function spokenOf(title: string, { lead, text }: ThingView['line'], special: SpecialThing | null) {
  if (special) return `${SPOKEN_KINDS[special.kind]} ${title}`
  const name = lead ? `${lead}: ${title}` : title
  return text ? `${name}, ${text}` : name
}

function factsOf(saved: ThingOnNote, moment: Moment): string | null {
  return thingFacts({ ...saved, venueName: saved.venue?.name }, moment)
}

function savedLink({ attributes }: ThingOnNote): string | null {
  const link = linkAttribute(attributes)?.trim()
  return link && urlHost(link) ? link : null
}

function linkAttribute(attributes: ThingOnNote['attributes']): string | null {
  switch (attributes.kind) {
    case 'recipe':
    case 'article_paper':
      return attributes.sourceUrl ?? null
    case 'product':
      return attributes.productUrl ?? null
    case 'website':
      return attributes.url ?? null
    case 'event':
      return attributes.ticketRef ?? null
    case 'movie_tv':
    case 'book':
    case 'podcast':
    case 'place':
    case 'task':
    case 'person':
    case 'org':
    case 'topic':
    case 'other':
      return null
  }
}
