export const homeViews = { fendles: 'Fendles', library: 'Library' } as const

export type HomeView = keyof typeof homeViews

export type HomeViewProps = { now: Date; onChooseView(view: HomeView): void }

export function homeViewOf(stored: string | null): HomeView {
  return stored !== null && Object.hasOwn(homeViews, stored) ? (stored as HomeView) : 'fendles'
}
