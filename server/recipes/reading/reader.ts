/**
 * The version of the recipe parser. Raise it whenever recipes or their amounts are parsed better: at its next start,
 * the server parses all texts that look like recipes again, and corrects recipes in people's own notes.
 */
export const READER = 10
