export const supportsShortcuts: boolean = true
