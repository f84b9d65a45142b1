export const deviceFiles = {
  read(name: string): string | null {
    return localStorage.getItem(name)
  },

  write(name: string, text: string): void {
    localStorage.setItem(name, text)
  },

  move(from: string, to: string): void {
    const text = localStorage.getItem(from)
    if (text === null) throw new Error(`There is no "${from}" to move.`)
    localStorage.setItem(to, text)
    localStorage.removeItem(from)
  },
}
