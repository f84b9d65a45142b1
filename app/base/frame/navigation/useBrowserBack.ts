/** Phones have a back button of their own, which the sheet's layer answers. */
export function useBrowserBack(_: { enabled: boolean; onBack(): void }): void {}
