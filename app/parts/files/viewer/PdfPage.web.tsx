import { AppText } from '@fendles/design'
import { radius, space } from '@fendles/design/tokens'
import type { PDFDocumentProxy } from 'pdfjs-dist'
import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { FileCard } from './FileCard'
import { type OpenedPdf, openPdf, type PdfProblem } from './openPdf.web'
import type { PdfPageProps } from './PdfPage'
import { VIEWER_BAR_HEIGHT } from './viewerBarHeight'

const PAGE_MAX_WIDTH = 900
const PROBLEMS: Record<PdfProblem, string> = {
  failed: 'Couldn’t open this PDF',
  form: 'Fendles can’t show this type of form',
}

export function PdfPage({ file, address, firstPage }: PdfPageProps) {
  const [pdf, setPdf] = useState<OpenedPdf | PdfProblem | null>(null)
  const [currentPage, setCurrentPage] = useState(firstPage ?? 1)
  const window = useWindowDimensions()
  const width = Math.min(window.width, PAGE_MAX_WIDTH)
  useEffect(() => openPdf(address, setPdf), [address])

  if (typeof pdf === 'string') return <FileCard file={file} problem={PROBLEMS[pdf]} />
  if (pdf === null) return <ActivityIndicator style={styles.wait} />
  return (
    <View style={styles.pages} testID="attachment-viewer-pdf">
      <ScrollView contentContainerStyle={styles.content}>
        {Array.from({ length: pdf.document.numPages }, (_, index) => (
          <PageCanvas
            // biome-ignore lint/suspicious/noArrayIndexKey: pages never move
            key={index}
            pdf={pdf}
            number={index + 1}
            isFirst={index + 1 === firstPage}
            width={width}
            onShown={() => setCurrentPage(index + 1)}
          />
        ))}
      </ScrollView>
      {pdf.document.numPages > 1 && (
        <AppText type="caption" tabular style={styles.counter}>
          Page {currentPage} of {pdf.document.numPages}
        </AppText>
      )}
    </View>
  )
}

type PageCanvasProps = {
  pdf: OpenedPdf
  number: number
  /** Scrolls to this page when the document opens. */
  isFirst: boolean
  width: number
  onShown(): void
}

function PageCanvas({ pdf, number, isFirst, width, onShown }: PageCanvasProps) {
  const { document, heightRatio } = pdf
  const canvasRef = useRef<HTMLCanvasElement>(null)
  const tell = useRef(onShown)
  useEffect(() => {
    tell.current = onShown
  })
  useEffect(() => {
    const canvas = canvasRef.current
    if (!canvas) return
    let [isNear, isDrawn, isDrawing] = [false, false, false]
    // Frees the memory of pages that aren't visible. They keep their height, so the scroll position doesn't change.
    const freeMemory = () => {
      isDrawn = false
      canvas.width = 0
    }
    const draw = async () => {
      isDrawing = true
      isDrawn = await drawPage(document, { number, width, canvas }).then(
        () => true,
        () => false,
      )
      isDrawing = false
      if (!isNear) freeMemory()
    }
    const near = new IntersectionObserver(
      ([entry]) => {
        isNear = entry?.isIntersecting ?? false
        if (isDrawing) return
        if (isNear && !isDrawn) void draw()
        if (!isNear && isDrawn) freeMemory()
      },
      { rootMargin: '100%' },
    )
    const middle = new IntersectionObserver(([entry]) => entry?.isIntersecting && tell.current(), {
      rootMargin: '-50% 0px',
    })
    near.observe(canvas)
    middle.observe(canvas)
    return () => {
      near.disconnect()
      middle.disconnect()
    }
  }, [document, number, width])
  useEffect(() => {
    if (isFirst) canvasRef.current?.scrollIntoView()
  }, [isFirst])
  return (
    <canvas
      // A new canvas for each width: pdf.js may still be drawing the previous width, and refuses to draw twice at once
      // on the same canvas.
      key={width}
      ref={canvasRef}
      aria-label={`Page ${number}`}
      style={{ width, height: width * heightRatio, background: 'white' }}
    />
  )
}

/** Limits memory use on phones. */
const MAX_PIXELS = 8_000_000

async function drawPage(
  pdf: PDFDocumentProxy,
  { number, width, canvas }: { number: number; width: number; canvas: HTMLCanvasElement },
): Promise<void> {
  const page = await pdf.getPage(number)
  const whole = page.getViewport({ scale: 1 })
  const height = (width / whole.width) * whole.height
  const sharpness = Math.min(devicePixelRatio, Math.sqrt(MAX_PIXELS / (width * height)))
  const viewport = page.getViewport({ scale: (width / whole.width) * sharpness })
  canvas.width = viewport.width
  canvas.height = viewport.height
  canvas.style.height = `${height}px`
  await page.render({ canvas, viewport }).promise
}

const styles = StyleSheet.create({
  wait: { flex: 1 },
  pages: { flex: 1, paddingTop: VIEWER_BAR_HEIGHT },
  content: { alignItems: 'center', gap: space.s2, paddingBottom: space.s10 },
  counter: {
    position: 'absolute',
    bottom: space.s6,
    alignSelf: 'center',
    paddingHorizontal: space.s3,
    paddingVertical: space.s1,
    borderRadius: radius.pill,
    backgroundColor: 'rgba(0, 0, 0, 0.7)',
  },
})
