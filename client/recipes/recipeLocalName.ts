import type { AccountId } from '@fendles/core/ids/recordId'
import type { LocalKey } from '@fendles/core/recipes/reader/recipeStore'

/** Names the library fact for what this device stores about a recipe, such as a draft. */
export function recipeLocalName(accountId: AccountId, key: LocalKey): string {
  return `recipe-reader:${JSON.stringify([accountId, ...key])}`
}
