/** Does nothing, because pages aren't animated in browsers. */
export function pageSliding(): void {}
