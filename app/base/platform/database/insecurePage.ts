/** Only browsers have insecure pages. */
export const INSECURE_PAGE: string | null = null
