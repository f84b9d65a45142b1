import type { FendleId } from '@fendles/core/ids/recordId'
// biome-ignore lint/style/noRestrictedImports: this is where pages are left.
import { router, useNavigation } from 'expo-router'
import { replacePage } from './openPage'
import { pageSliding } from './pageSliding'

/**
 * Goes back to the fendle's page if it is in the history. Otherwise that page replaces the current one. The router
 * itself can't do this, because it can't tell the pages of two fendles apart.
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
