import type { PersonId } from '@fendles/core/ids/recordId'

/**
 * In browsers, shows a snapshot of Home while the app starts (`lastScreen.web.ts`). Does nothing on phones, which read
 * the library before they draw the first page.
 */
export const lastScreen = {
  save(_person: PersonId): void {},
  forget(): void {},
  isShown: () => false,
  subscribe: () => () => {},
  hide(): void {},
}
