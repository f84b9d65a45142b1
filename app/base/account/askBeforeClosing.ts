/** Only in browsers. Phones don't ask. */
export const askBeforeClosing = () => () => {}
