/** Phones tell a row's size in time, so the list's own rows will do. */
export const ListCell = undefined
