import { printAsync } from 'expo-print'

export type PrintPage = (html: string) => Promise<void>

export const printPage: PrintPage = async (html) => {
  try {
    await printAsync({ html, useMarkupFormatter: true })
  } catch (error) {
    // This error only means that the person closed the dialog.
    const isCancelled =
      error instanceof Error && 'code' in error && error.code === 'ERR_PRINT_INCOMPLETE'
    if (!isCancelled) throw error
  }
}
