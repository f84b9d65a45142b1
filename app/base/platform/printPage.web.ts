import type { PrintPage } from './printPage'

const FRAME_NAME = 'printed-page'

/** Prints from a separate frame in which scripts are disabled. */
export const printPage: PrintPage = async (html) => {
  document.querySelector(`iframe[name=${FRAME_NAME}]`)?.remove()
  const frame = document.createElement('iframe')
  frame.name = FRAME_NAME
  frame.title = 'Printed page'
  frame.ariaHidden = 'true'
  frame.tabIndex = -1
  frame.sandbox.add('allow-same-origin', 'allow-modals')
  Object.assign(frame.style, { position: 'fixed', width: '0', height: '0', border: 'none' })
  frame.srcdoc = html
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }))
  document.body.append(frame)
  await loaded
  const page = frame.contentWindow
  page?.addEventListener('afterprint', () => frame.remove())
  page?.print()
}
