/** Pages aren't animated in browsers, so nothing has to wait. */
export function pageSliding(): void {}
