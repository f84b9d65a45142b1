import type { UpdatesPort } from '@fendles/app/base/platform/updates/updatesPort'

export function runningUpdateLabel(
  updates: Pick<UpdatesPort, 'madeAt' | 'getState'> | null,
  locale?: string,
): string {
  if (updates === null) return 'Not available'
  if (updates.getState().ready !== null) return 'Update ready'
  if (updates.madeAt === null) return 'Included with app'
  const day = { year: 'numeric', month: 'short', day: 'numeric' } as const
  return new Date(updates.madeAt).toLocaleDateString(locale, day)
}
