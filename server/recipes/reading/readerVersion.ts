/**
 * The version of the recipe parser. Increase it whenever the parser improves, so that the server reparses the recipes
 * in notes and files at its next start.
 */
export const READER_VERSION = 48
