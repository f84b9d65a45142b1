export function isOnSite(host: string, siteHosts: readonly string[]): boolean {
  const bareHost = withoutDeviceLabel(host)
  return siteHosts.some((siteHost) => bareHost === siteHost || bareHost.endsWith(`.${siteHost}`))
}

/** "m.example.com" and "www.example.com" are the same site as "example.com". */
export function withoutDeviceLabel(host: string): string {
  return host.toLowerCase().replace(/^(?:www|m|mobile)\./, '')
}
