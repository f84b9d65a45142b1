/** Empty, because phones move the focus themselves. Browsers use the .web version of this file. */
export const arrowKeys = {}
