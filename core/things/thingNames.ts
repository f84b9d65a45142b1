import { parseWebAddress } from '../links/webAddress'
import { withoutTrailing } from '../values/withoutTrailing'

const DOMAIN = /^[a-z\d-]+(?:\.[a-z\d-]+)+(?:\/\S*)?$/i

export function resolveThingName(
  candidates: readonly (string | null | undefined)[],
): string | null {
  const names = candidates.map((candidate) => candidate?.trim() ?? '')
  return names.find((name) => name !== '' && !isBareUrlName(name)) ?? null
}

function isBareUrlName(name: string | null | undefined): boolean {
  return /^\s*(?:https?:\/\/|www\.)/i.test(name ?? '')
}

export function websiteNameIsTheAddress(name: string, address: string | null | undefined): boolean {
  const text = name.trim()
  if (text === '' || isBareUrlName(text) || DOMAIN.test(text)) return true
  const url = parseWebAddress(address?.trim() ?? '')
  if (!url) return false
  return [url.host, url.host + url.pathname].map(foldAddress).includes(foldAddress(text))
}

/** Ids from film databases, as in "Dune tt1160419". */
export function looksLikeProviderIdName(name: string): boolean {
  return /\btt\d{6,9}\b/i.test(name)
}

function foldAddress(text: string): string {
  const bare = text
    .toLowerCase()
    .replace(/^https?:\/\//, '')
    .replace(/^www\./, '')
  return withoutTrailing(bare, '/')
}
