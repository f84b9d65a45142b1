import type { TextEdit } from '../textEdits'

export type Notices = {
  /** Stands above wanted words that were kept beside the current ones. */
  both?: string
  /** Said when words were not removed because the current text had changed them. */
  other: string
}

export const DEFAULT_NOTICES = {
  both: 'This note was changed in two places. Both versions were kept:',
  other: 'Some deleted words were kept because they had been changed in the meantime.',
}

/** Leaves the current text as it is and appends the whole wanted text under a notice. */
export function keepBothWhole(
  current: string,
  wanted: string,
  notice: string = DEFAULT_NOTICES.both,
): TextEdit[] {
  const insert = `${tailOf(current)}> ${notice}\n\n${wanted}`
  return [{ from: current.length, to: current.length, insert }]
}

/** The line ends that put a blank line between a text and what is appended to it. */
export function tailOf(text: string): string {
  if (text === '' || /\n\r?\n$/.test(text)) return ''
  return text.endsWith('\n') ? '\n' : '\n\n'
}
