import { returnToPage } from './openPage'

/** Returns to the tabs and selects the one with this route. */
export function openTab(route: string): void {
  returnToPage(route === 'index' ? '/' : `/${route}`)
}

export function openHome(): void {
  openTab('index')
}
