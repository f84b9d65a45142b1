declare module 'libheif-js/wasm-bundle.js' {
  const libheif: import('@fendles/core/files/decodeHeic').Libheif
  export default libheif
}
