import type { PDFDocumentProxy } from 'pdfjs-dist'

export type OpenedPdf = {
  document: PDFDocumentProxy
  /** The height of the first page divided by its width. Most documents have only pages of one size. */
  heightRatio: number
}

/** `form` is a form of the XFA type, which isn't drawn like other documents. */
export type PdfProblem = 'failed' | 'form'

/** Fonts, character tables and image decoders, which the build copies next to the worker. Few documents need them. */
const DATA_ADDRESSES = {
  cMapUrl: '/@pdf/cmaps/',
  standardFontDataUrl: '/@pdf/standard_fonts/',
  wasmUrl: '/@pdf/wasm/',
  iccUrl: '/@pdf/iccs/',
}

/** Returns a function that closes the document. */
export function openPdf(
  address: string,
  onOpened: (pdf: OpenedPdf | PdfProblem) => void,
): () => void {
  let isClosed = false
  let close = () => {}
  async function open(): Promise<OpenedPdf | PdfProblem> {
    const { getDocument, GlobalWorkerOptions } = await import('pdfjs-dist')
    // The bundler can't resolve the library's worker, so the build copies it to this address.
    GlobalWorkerOptions.workerSrc = '/@pdf/pdf.worker.min.mjs'
    const opening = getDocument({ url: address, enableXfa: true, ...DATA_ADDRESSES })
    close = () => void opening.destroy()
    if (isClosed) close()
    const document = await opening.promise
    if (document.isPureXfa) return 'form'
    const { width, height } = (await document.getPage(1)).getViewport({ scale: 1 })
    return { document, heightRatio: height / width }
  }
  const tell = (pdf: OpenedPdf | PdfProblem) => isClosed || onOpened(pdf)
  open().then(tell, () => tell('failed'))
  return () => {
    isClosed = true
    close()
  }
}
