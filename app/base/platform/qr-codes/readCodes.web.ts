/**
 * Reads the QR codes in a picture. The decoder comes with the app, because the camera package would
 * load one from another site.
 */
export async function readCodes(address: string): Promise<string[]> {
  const worker = new Worker('/@codes/codeWorker.js')
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data)
      worker.onerror = reject
      worker.postMessage(address)
    })
  } finally {
    worker.terminate()
  }
}
