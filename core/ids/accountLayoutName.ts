import { ACCOUNT_LAYOUT_NAME_MAX } from '../limits/limits'

export function isAccountLayoutName(name: string): boolean {
  return /^[a-z][a-z0-9_]*$/.test(name) && name.length <= ACCOUNT_LAYOUT_NAME_MAX
}
