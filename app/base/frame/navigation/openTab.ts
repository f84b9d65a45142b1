import { returnToPage } from './openPage'

/** Goes back to the tabs, as one left them, and there to the one of that route. */
export function openTab(route: string): void {
  returnToPage(route === 'index' ? '/' : `/${route}`)
}

export function openHome(): void {
  openTab('index')
}
