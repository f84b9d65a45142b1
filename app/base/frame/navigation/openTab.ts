import { returnToPage } from './openPage'

export function openTab(route: string): void {
  returnToPage(route === 'index' ? '/' : `/${route}`)
}

export function openHome(): void {
  openTab('index')
}
