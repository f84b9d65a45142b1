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

export type Mention = {
  saidAs: string
  kind: MentionKind
  at: z.infer<typeof namedThingAtSchema>
  match: NamedThingMatch
}

/**
 * The limit for each sort of mention in a note, such as links or e-mail addresses. Each mention is a row with its
 * position in the text, so typing at the start of a note changes all of them, and they are synced again. The app shows
 * more than 99 as "99+".
 */
export const MAX_MENTIONS = 101

/** The `site` of a mention that is a Wi-Fi network. */
export const WIFI_SITE = 'Wi-Fi'

/** Mentions with the same link have the same key, whatever their words. Without a link, the words are compared. */
export function mentionKey({ saidAs, match }: Pick<Mention, 'saidAs' | 'match'>): string {
  return addressKey(match.url) ?? match.url ?? `${match.site ?? ''} ${foldName(saidAs)}`
}

/**
 * Selects links whose page may be about a thing for the library, such as a book. Leaves out pages that the server
 * hasn't tried to read: their links have the kind `website` and no `checkedAt`.
 */
export const OF_THING_SQL = Sql`"deleted_at" IS NULL AND "status" = 'found'
  AND ("verdict" IS NULL OR "verdict" = 'confirmed')
  AND ("kind" IN ('book', 'film_show', 'podcast_episode', 'product', 'paper', 'place')
    OR ("kind" = 'website' AND json_extract("match", '$.checkedAt') IS NOT NULL))`
