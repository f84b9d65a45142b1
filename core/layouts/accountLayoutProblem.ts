import { ACCOUNT_LAYOUT_MAX_BYTES } from '../limits/limits'
import { hasNoNulCharacter } from '../values/hasNoNulCharacter'

export function accountLayoutProblem(value: object): string | null {
  if (!hasNoNulCharacter(value)) return 'A layout cannot hold a NUL character.'
  if (new TextEncoder().encode(JSON.stringify(value)).length <= ACCOUNT_LAYOUT_MAX_BYTES)
    return null
  return `This layout is too large to save (the limit is ${ACCOUNT_LAYOUT_MAX_BYTES / 1024} KB).`
}
