import type { RefreshResult } from './refreshClient'

export function whyNotSynced(kind: Exclude<RefreshResult['kind'], 'updated'>): string {
  return REASONS[kind]
}

const REASONS = {
  offline: 'There is no connection.',
  not_answering: 'The server is still catching up. Try again in a moment.',
  unsent_left: 'A change on this phone is waiting to be sent again. Try again in a moment.',
}
