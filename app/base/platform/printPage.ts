import { printAsync } from 'expo-print'

/** Shows the system's print dialog for a page. */
export type PrintPage = (html: string) => Promise<void>

export const printPage: PrintPage = async (html) => {
  try {
    await printAsync({ html, useMarkupFormatter: true })
  } catch (error) {
    // The person closed the dialog.
    const isGivenUp =
      error instanceof Error && 'code' in error && error.code === 'ERR_PRINT_INCOMPLETE'
    if (!isGivenUp) throw error
  }
}
