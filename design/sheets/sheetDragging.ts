import {
  type GestureEventsHandlersHookType,
  useBottomSheetInternal,
  useGestureEventsHandlersDefault,
} from '@gorhom/bottom-sheet'

type DragHandler = ReturnType<GestureEventsHandlersHookType>['handleOnStart']

/**
 * Ignores drags while the sheet is closing. A finger would otherwise stop the sheet, which would then stay on the
 * screen without reacting to anything.
 */
function useDragHandlers(): ReturnType<GestureEventsHandlersHookType> {
  const { animatedAnimationState, animatedDetentsState } = useBottomSheetInternal()
  const { handleOnStart, handleOnChange, handleOnEnd, handleOnFinalize } =
    useGestureEventsHandlersDefault()
  const unlessClosing =
    (handle: DragHandler): DragHandler =>
    (source, payload) => {
      'worklet'
      const { closedDetentPosition } = animatedDetentsState.get()
      const isClosing = animatedAnimationState.get().nextPosition === closedDetentPosition
      if (!isClosing) handle(source, payload)
    }
  return {
    handleOnStart: unlessClosing(handleOnStart),
    handleOnChange: unlessClosing(handleOnChange),
    handleOnEnd: unlessClosing(handleOnEnd),
    handleOnFinalize,
  }
}

/** Props for a bottom sheet. The React Compiler would skip a component that passes the hook on by itself. */
export const sheetDragging = { gestureEventsHandlersHook: useDragHandlers }
