/** Whether this device runs shortcuts, which send things from one app to another. */
export const takesShortcuts: boolean = false
