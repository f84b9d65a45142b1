/** Only needed in browsers, because an installed app has all its files. */
export function enableOfflineStart(): void {}
