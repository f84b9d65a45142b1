/**
 * Small secrets in the storage of the browser's profile. Only pages of the app itself can read
 * them, and unlike a cookie they go nowhere by themselves.
 */
export const secureStore = {
  read: async (key: string): Promise<string | null> => localStorage.getItem(key),
  write: async (key: string, text: string): Promise<void> => localStorage.setItem(key, text),
  remove: async (key: string): Promise<void> => localStorage.removeItem(key),
  readOfDevice: async (key: string): Promise<string | null> => localStorage.getItem(key),
  writeOfDevice: async (key: string, text: string): Promise<void> =>
    localStorage.setItem(key, text),
  /** Tells of changes that other windows made. */
  subscribe(changed: (key: string) => void): void {
    addEventListener('storage', ({ key }) => {
      if (key !== null) changed(key)
    })
  },
}
