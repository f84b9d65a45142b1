/** Whether the device supports the shortcuts that import notes. */
export const takesShortcuts: boolean = false
