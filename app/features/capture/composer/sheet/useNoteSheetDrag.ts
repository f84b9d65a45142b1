import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { usePanGesture } from 'react-native-gesture-handler'
import { type DerivedValue, type SharedValue, useSharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { releaseSpeed, sheetRelease, sheetTopWhileDragging } from './sheetDrag'
import { keyboardDownTop, type SheetRoom, sheetRestTop } from './sheetGeometry'
import { settleAt } from './sheetMotion'

type Options = {
  enabled: boolean
  room: DerivedValue<SheetRoom>
  /** 0 for the docked sheet, 1 for the full page. */
  growth: SharedValue<number>
  onGrow(): void
  onSettled(size: 'page' | 'sheet'): void
  onKeyboardDown(): void
}

/** Lets the person pull the sheet up into a full page, or down to hide the keyboard. */
export function useNoteSheetDrag({ enabled, room, growth, ...callbacks }: Options) {
  const reduced = useReducedMotion()
  const origin = useSharedValue(0)
  const movedAt = useSharedValue(0)

  const settle = (size: 'page' | 'sheet', speed: number) => {
    'worklet'
    const onSettled = () => {
      'worklet'
      scheduleOnRN(callbacks.onSettled, size)
    }
    growth.set(settleAt(size === 'page' ? 1 : 0, { speed, reduced, onSettled }))
  }

  const gesture = usePanGesture({
    enabled,
    activeOffsetY: [-6, 6],
    failOffsetX: [-20, 20],
    onActivate: ({ translationY }) => {
      origin.set(sheetRestTop(room.get()) * (1 - growth.get()) - translationY)
    },
    onUpdate: ({ translationY }) => {
      const restTop = sheetRestTop(room.get())
      const top = sheetTopWhileDragging(restTop, origin.get() + translationY)
      if (top < restTop && growth.get() <= 0) scheduleOnRN(callbacks.onGrow)
      growth.set(1 - top / restTop)
      movedAt.set(Date.now())
    },
    onDeactivate: ({ translationY, velocityY, canceled }) => {
      const restTop = sheetRestTop(room.get())
      const speed = releaseSpeed(velocityY, Date.now() - movedAt.get())
      const target = canceled
        ? 'sheet'
        : sheetRelease({
            raw: origin.get() + translationY,
            speed,
            restTop,
            keyboardDownTop: keyboardDownTop(room.get()),
          })
      if (target === 'keyboardDown') scheduleOnRN(callbacks.onKeyboardDown)
      settle(target === 'page' ? 'page' : 'sheet', -speed / restTop)
    },
  })
  return { gesture, grow: () => settle('page', 0) }
}
