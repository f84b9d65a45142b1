import { useListSelecting } from '../selection/listSelectionContext'
import { useResolvedTheme } from '../theme/useResolvedTheme'

/** A row's own ground. While rows are picked it is see-through, so that the picked ones stand out. */
export function useRowGround() {
  const { surface } = useResolvedTheme()
  return { backgroundColor: useListSelecting() ? 'transparent' : surface.ground }
}
