/** Whether the device supports the shortcuts that import notes. */
export const supportsShortcuts: boolean = false
