/** The camera's package would load its own reader from a foreign site. */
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
