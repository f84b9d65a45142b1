import type { PDFDocumentProxy } from 'pdfjs-dist'

export type OpenedPdf = {
  document: PDFDocumentProxy
  /** The height of the first page divided by its width. Most documents have only pages of one size. */
  heightRatio: number
}

/** Returns a function that closes the document. */
export function openPdf(
  address: string,
  onOpened: (pdf: OpenedPdf | 'failed') => void,
): () => void {
  let isClosed = false
  let close = () => {}
  async function open(): Promise<OpenedPdf> {
    const { getDocument, GlobalWorkerOptions } = await import('pdfjs-dist')
    // The bundler can't resolve the library's worker, so the build copies it to this address.
    GlobalWorkerOptions.workerSrc = '/@pdf/pdf.worker.min.mjs'
    const opening = getDocument({ url: address })
    close = () => void opening.destroy()
    if (isClosed) close()
    const document = await opening.promise
    const { width, height } = (await document.getPage(1)).getViewport({ scale: 1 })
    return { document, heightRatio: height / width }
  }
  const tell = (pdf: OpenedPdf | 'failed') => isClosed || onOpened(pdf)
  open().then(tell, () => tell('failed'))
  return () => {
    isClosed = true
    close()
  }
}
