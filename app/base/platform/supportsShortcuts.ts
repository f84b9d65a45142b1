/** Whether the device can import notes with Apple's Shortcuts app. Only true on iPhones. */
export const supportsShortcuts: boolean = false
