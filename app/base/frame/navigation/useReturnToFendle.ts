import type { FendleId } from '@fendles/core/ids/recordId'
// biome-ignore lint/style/noRestrictedImports: this is where pages are left.
import { router, useNavigation } from 'expo-router'
import { replacePage } from './openPage'
import { pageSliding } from './pageSliding'

/**
 * Opens another fendle from a fendle's page. If the other fendle's page is in the history, this goes back to it.
 * Otherwise it replaces the current page. The router itself can't tell the pages of two fendles apart.
 */
export function useReturnToFendle(): (id: FendleId) => void {
  const navigation = useNavigation()
  return (id) => {
    const { routes = [], index = 0 } = navigation.getState() ?? {}
    const isItsPage = ({ name, params }: (typeof routes)[number]) =>
      name === routes[index]?.name && params !== undefined && 'id' in params && params.id === id
    const at = routes.slice(0, index).findLastIndex(isItsPage)
    if (at < 0) return replacePage(`/fendle/${id}`)
    pageSliding()
    router.dismiss(index - at)
  }
}
