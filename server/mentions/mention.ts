import { foldName } from '@fendles/core/ids/textFolding'
import { addressKey } from '@fendles/core/links/webAddress'
import { Sql } from '@fendles/core/schema/sql'
import type {
  NamedThingMatch,
  namedThingAtSchema,
  namedThingKindSchema,
} from '@fendles/core/wire/namedThings'
import type { z } from 'zod'

export type MentionKind = z.infer<typeof namedThingKindSchema>

/** Something that a note names, where it does, and what is known of it. */
export type Mention = {
  saidAs: string
  kind: MentionKind
  at: z.infer<typeof namedThingAtSchema>
  match: NamedThingMatch
}

/**
 * Of each sort, so that a long list stays a list: every card under a note is a row, which all devices
 * get anew when the words before it change.
 */
export const MAX_MENTIONS = 100

/** How cards tell a network from other things without a link. */
export const WIFI_SITE = 'Wi-Fi'

/** Equal for what is the same thing within a note, however often and in whatever words it is named. */
export function mentionKey({ saidAs, match }: Pick<Mention, 'saidAs' | 'match'>): string {
  return addressKey(match.url) ?? match.url ?? `${match.site ?? ''} ${foldName(saidAs)}`
}

/**
 * A condition on `named_things`: the link leads to a page that was read, and may be about something
 * that is worth a place in the library.
 */
export const OF_THING_SQL = Sql`"deleted_at" IS NULL AND "status" = 'found'
  AND ("verdict" IS NULL OR "verdict" = 'confirmed')
  AND ("kind" IN ('book', 'film_show', 'podcast_episode', 'product', 'paper', 'place')
    OR ("kind" = 'website' AND json_extract("match", '$.checkedAt') IS NOT NULL))`
