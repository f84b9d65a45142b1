export const takesShortcuts: boolean = true
