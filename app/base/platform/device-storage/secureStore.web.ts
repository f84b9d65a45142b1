/** Uses local storage, which other sites can't read and which isn't sent with requests. */
export const secureStore = {
  read: async (key: string): Promise<string | null> => localStorage.getItem(key),
  write: async (key: string, text: string): Promise<void> => localStorage.setItem(key, text),
  remove: async (key: string): Promise<void> => localStorage.removeItem(key),
  readDeviceValue: async (key: string): Promise<string | null> => localStorage.getItem(key),
  writeDeviceValue: async (key: string, text: string): Promise<void> =>
    localStorage.setItem(key, text),
  /** Notifies about changes made in other windows. */
  subscribe(changed: (key: string) => void): void {
    addEventListener('storage', ({ key }) => {
      if (key !== null) changed(key)
    })
  },
}
