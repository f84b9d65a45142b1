/** Props that make a link within a text work with a keyboard. Only browsers need them (`linkKeys.web.ts`). */
export function linkKeys(_open: () => void) {
  return {}
}
