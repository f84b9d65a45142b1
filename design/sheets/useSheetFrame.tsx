import type { BottomSheetBackdropProps } from '@gorhom/bottom-sheet'
import { type ReactNode, type RefObject, useState, useSyncExternalStore } from 'react'
import type { SharedValue } from 'react-native-reanimated'
import { SheetBackdrop } from './SheetBackdrop'
import { SheetModalContainer } from './SheetModalContainer'
import type { Presented } from './useSheetPresentation'
import type { Aside } from './useStepAside'

/** What a sheet answers now, for those that keep hold of it longer than one drawing. */
type SheetAnswers = RefObject<{ isOpen: boolean; onClose(): void }>

type Options = {
  answers: SheetAnswers
  fade: SharedValue<number>
  backdropOpacity: number
  backdropLabel: string
  titleId: string
  presented: Presented
  aside: Aside
}

/**
 * The components that the library puts around a sheet. It would take new ones for another sheet, so
 * they are made once.
 */
export function useSheetFrame(options: Options) {
  const { answers, fade, backdropOpacity, backdropLabel, titleId, presented, aside } = options
  const [frame] = useState(() => {
    /** False where the sheet is on its way out: going back is then for what lies below. */
    const close = () => {
      const { isOpen, onClose } = answers.current
      if (isOpen) onClose()
      return isOpen
    }
    return {
      container: ({ children }: { children?: ReactNode }) => (
        <WhilePresented presented={presented}>
          <SheetModalContainer fade={fade} onBack={close} titleId={titleId} aside={aside}>
            {children}
          </SheetModalContainer>
        </WhilePresented>
      ),
      backdrop: (sheet: BottomSheetBackdropProps) => (
        <SheetBackdrop {...sheet} opacity={backdropOpacity} label={backdropLabel} onPress={close} />
      ),
    }
  })
  return frame
}

/**
 * On a busy device, the library draws a sheet once more after it has gone, and leaves it there: unseen,
 * it would keep the focus.
 */
function WhilePresented({ presented, children }: { presented: Presented; children: ReactNode }) {
  return useSyncExternalStore(presented.subscribe, presented.get) && children
}
