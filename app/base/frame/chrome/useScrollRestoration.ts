import type { ScrollState } from './frameHide'

/** On phones, a list keeps its scroll position by itself. Only browsers need this. */
export function useScrollRestoration(
  _list: unknown,
  _onRestored: (scroll: ScrollState) => void,
): void {}
