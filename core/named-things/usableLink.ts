import type { NamedThing } from '../wire/namedThings'

export type JudgedThing = Pick<
  NamedThing,
  'saidAs' | 'status' | 'verdict' | 'verdictUrl' | 'rejectedUrls' | 'match'
>

type UsableLink = { url: string; title: string | null; creator: string | null }

export function usableLink(named: JudgedThing): UsableLink | null {
  const { match, status, verdict, verdictUrl, rejectedUrls } = named
  const url = match?.url?.trim() ?? ''
  if (verdict === 'removed' || !/^(?:https?|tel|mailto):/i.test(url)) return null
  const isConfirmed = verdict === 'confirmed' && verdictUrl === url
  const isFound = status === 'found' && verdict !== 'rejected' && !rejectedUrls.includes(url)
  if (!isConfirmed && !isFound) return null
  return { url, title: match?.title?.trim() || null, creator: match?.creator?.trim() || null }
}

export function namedThingNoteText(named: JudgedThing): string {
  const possible = named.status === 'possible' ? named.match?.url?.trim() : ''
  return usableLink(named)?.url ?? (possible || named.saidAs.trim())
}
