/**
 * The version of the recipe parser. Increase it whenever the parser improves, so that the server reparses existing
 * texts at its next start and corrects the recipes in people's own notes.
 */
export const READER = 11
