/** Phones move the focus themselves. Browsers use the .web version of this file. */
export function leaveMessage(): void {}
