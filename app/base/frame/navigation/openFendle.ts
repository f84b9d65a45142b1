import { openPage } from './openPage'

export function openFendle(id: string): void {
  openPage(`/fendle/${id}`)
}
