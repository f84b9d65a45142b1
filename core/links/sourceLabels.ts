import { sitePlatform } from './sitePlatform'
import { urlHost } from './webAddress'

export type LabelledSource = { platform: string | null; url: string; kind: string | null }

const PLATFORM_NAMES = new Map([
  ['instagram', 'Instagram'],
  ['tiktok', 'TikTok'],
  ['youtube', 'YouTube'],
  ['x', 'X'],
  ['threads', 'Threads'],
  ['bluesky', 'Bluesky'],
  ['reddit', 'Reddit'],
  ['linkedin', 'LinkedIn'],
  ['facebook', 'Facebook'],
  ['pinterest', 'Pinterest'],
  ['vimeo', 'Vimeo'],
  ['snapchat', 'Snapchat'],
])

export function platformName(platform: string | null): string | undefined {
  return PLATFORM_NAMES.get(platform?.toLowerCase() ?? '')
}

/** A short name for where a note came from: "YouTube", "example.org". */
export function sourceTabLabel({ platform, url, kind }: LabelledSource): string {
  const name = platformName(sitePlatform(platform, url)) ?? urlHost(url)
  return name || (kind === 'audio' ? 'Recording' : 'Link')
}

/** Null if there is no better name than "Link". */
export function sourceQuoteLabel(source: LabelledSource): string | null {
  const label = sourceTabLabel(source)
  return label === 'Link' ? null : label
}
