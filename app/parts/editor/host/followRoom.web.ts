import { isUsingKeyboard } from '@fendles/design/keyboard/isUsingKeyboard'
import { focusControl } from '@fendles/design/layers/returnFocus'
import type { HostInstance } from 'react-native'
import type { PhoneEditorHost } from './createEditorHost'

/** Without `moveBefore`, browsers reload an iframe that moves. The page then stays in front of the screens. */
export const MOVES_INTO_ROOM = 'moveBefore' in Element.prototype

/**
 * Moves the editor page into the view that reserves the space for it, so that people reach the text there with Tab and
 * screen readers. Browsers that can't move the page at least tell screen readers where it belongs. While no view needs
 * the page, it waits in `homeView`, which stays where React has put it.
 *
 * A note that had the focus when another screen opened gets it back when the person returns. Only if they use the
 * keyboard, because phones would open theirs.
 */
export function followRoom(host: PhoneEditorHost, homeView: HostInstance | null): () => void {
  const home = homeView as unknown as HTMLElement
  const page = home.firstElementChild as HTMLElement
  let place = home
  /** The views that the page left while it had the focus. */
  const interrupted = new WeakSet<HTMLElement>()
  const move = (next: HTMLElement) => {
    if (page.contains(document.activeElement)) interrupted.add(place)
    if (MOVES_INTO_ROOM) next.moveBefore(page, null)
    else {
      place.removeAttribute('aria-owns')
      next.setAttribute('aria-owns', page.id)
    }
    place = next
  }
  const follow = () => {
    const shown = host.getSnapshot()
    const next = (shown?.view as unknown as HTMLElement | undefined) ?? home
    if (next !== place) move(next)
    if (!shown?.isDrawn || !interrupted.delete(place) || !isUsingKeyboard()) return
    focusControl(page.querySelector('iframe'))
  }
  follow()
  return host.subscribe(follow)
}
