import { recordOf } from '@fendles/core/values/recordOf'

export const DEV_SIGN_IN_FAILED = 'The one-time sign-in link didn’t work. Sign in below.'
const MAX_NAME_LENGTH = 40

export type DevSignIn = { ticket: string; name: string | null }

/** Reads the parameters of a one-time sign-in link. Null if they contain no ticket. */
export function readDevSignIn(parameters: unknown): DevSignIn | null {
  const { ticket, name } = recordOf(parameters)
  const text = firstText(ticket)?.trim()
  return text ? { ticket: text, name: cleanDisplayName(firstText(name)) } : null
}

function cleanDisplayName(text: string | null): string | null {
  const clean = (text ?? '')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: removes control characters
    .replace(/[\u0000-\u001F\u007F]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  return Array.from(clean).slice(0, MAX_NAME_LENGTH).join('') || null
}

/** A parameter can occur several times in a link. The first one counts. */
function firstText(value: unknown): string | null {
  const first = Array.isArray(value) ? value[0] : value
  return typeof first === 'string' ? first : null
}
