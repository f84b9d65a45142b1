import { failureWording } from '@fendles/app/base/api/failureWording'

export function noteActionFailure(error: unknown): string {
  return failureWording(error, {
    offline: 'This action needs a connection. Your notes were not changed on this phone.',
    otherwise: 'The note action did not finish. Try again.',
  })
}
