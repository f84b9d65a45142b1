/** Whether the person has just used the keyboard or a screen reader in a browser. Always false on phones. */
export function isUsingKeyboard(): boolean {
  return false
}
