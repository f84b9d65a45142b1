import { sameAddress } from './webAddress'

const WAYS_TO_WRITE_A_LINK = [
  /^(https?:\/\/\S+)$/i,
  /^<(https?:\/\/[^\s>]+)>$/i,
  /^\[[^\]\r\n]*\]\((https?:\/\/\S+)\)$/i,
]

export function linkOnlyBody(
  body: string | null | undefined,
  sourceUrl: string | null | undefined,
): boolean {
  const text = body?.trim() ?? ''
  return WAYS_TO_WRITE_A_LINK.some((way) => sameAddress(way.exec(text)?.[1], sourceUrl))
}
