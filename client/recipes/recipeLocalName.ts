import type { AccountId } from '@fendles/core/ids/recordId'
import type { LocalKey } from '@fendles/core/recipes/reader/recipeStore'

/** What a text about a recipe is called in `client_state`. */
export function recipeLocalName(accountId: AccountId, key: LocalKey): string {
  return `recipe-reader:${JSON.stringify([accountId, ...key])}`
}
