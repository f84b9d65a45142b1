/** Makes screen readers say something that everybody else can see, such as how many results a search has. */
export function announce(text: string): void {
  // Loaded on first use, so that code that announces something can be tested without React Native.
  void import('react-native').then(({ AccessibilityInfo }) => {
    // Without `queue`, iPhones would drop it if they are still reading something else.
    AccessibilityInfo.announceForAccessibilityWithOptions(text, { queue: true })
  })
}
