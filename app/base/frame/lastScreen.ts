import type { PersonId } from '@fendles/core/ids/recordId'

/** Does nothing on phones, which read the library before they draw the first page. */
export const lastScreen = {
  save(_person: PersonId): void {},
  forget(): void {},
  isShown: () => false,
  subscribe: () => () => {},
  makeWay(): void {},
}
