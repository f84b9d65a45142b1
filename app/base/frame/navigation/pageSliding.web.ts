/** In browsers pages don't slide: nothing has to wait for them. */
export function pageSliding(): void {}
