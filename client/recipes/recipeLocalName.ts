import type { AccountId } from '@fendles/core/ids/recordId'
import type { LocalKey } from '@fendles/core/recipes/reader/recipeStore'

/** The key in `client_state` of a text about a recipe. */
export function recipeLocalName(accountId: AccountId, key: LocalKey): string {
  return `recipe-reader:${JSON.stringify([accountId, ...key])}`
}
