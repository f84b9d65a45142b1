import type { HostInstance } from 'react-native'
import type { PhoneEditorHost } from './createEditorHost'

/** Without `moveBefore`, browsers reload an iframe that moves. The page then stays in front of the screens. */
export const MOVES_INTO_ROOM = 'moveBefore' in Element.prototype

/**
 * Moves the editor page into the view that reserves the space for it, so that people reach the text there with Tab and
 * screen readers. Browsers that can't move the page at least tell screen readers where it belongs. While no view needs
 * the page, it waits in `homeView`, which stays where React has put it.
 */
export function followRoom(host: PhoneEditorHost, homeView: HostInstance | null): () => void {
  const home = homeView as unknown as HTMLElement
  const page = home.firstElementChild as HTMLElement
  let place = home
  const follow = () => {
    const room = host.getSnapshot()?.view as unknown as HTMLElement | undefined
    const next = room ?? home
    if (next === place) return
    if (MOVES_INTO_ROOM) next.moveBefore(page, null)
    else {
      place.removeAttribute('aria-owns')
      next.setAttribute('aria-owns', page.id)
    }
    place = next
  }
  follow()
  return host.subscribe(follow)
}
