import type { PDFDocumentProxy } from 'pdfjs-dist'

/** Returns a function that closes the document. */
export function openPdf(
  address: string,
  onOpened: (pdf: PDFDocumentProxy | 'failed') => void,
): () => void {
  let isClosed = false
  let close = () => {}
  async function open(): Promise<PDFDocumentProxy> {
    const { getDocument, GlobalWorkerOptions } = await import('pdfjs-dist')
    // The bundler can't resolve the library's worker, so the build copies it to this address.
    GlobalWorkerOptions.workerSrc = '/@pdf/pdf.worker.min.mjs'
    const opening = getDocument({ url: address })
    close = () => void opening.destroy()
    if (isClosed) close()
    return opening.promise
  }
  const tell = (pdf: PDFDocumentProxy | 'failed') => isClosed || onOpened(pdf)
  open().then(tell, () => tell('failed'))
  return () => {
    isClosed = true
    close()
  }
}
