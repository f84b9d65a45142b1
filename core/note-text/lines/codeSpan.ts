import type { WriteContext } from './writeContext'

export function renderCodeSpan(code: string, { padBackslash, table }: WriteContext): string {
  const text = code.replaceAll('\n', ' ')
  const fence = '`'.repeat(unusedRunLength(text))
  const isPadded =
    text.startsWith('`') ||
    text.endsWith('`') ||
    (padBackslash && text.endsWith('\\')) ||
    (text.startsWith(' ') && text.endsWith(' ') && text.trim() !== '')
  const padding = isPadded ? ' ' : ''
  const escaped = table ? text.replaceAll('|', '\\|') : text
  return `${fence}${padding}${escaped}${padding}${fence}`
}

function unusedRunLength(text: string): number {
  const used = new Set(Array.from(text.matchAll(/`+/g), ([run]) => run.length))
  let length = 1
  while (used.has(length)) length++
  return length
}
