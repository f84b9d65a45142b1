import { pendingLink } from '@fendles/app/base/account/pendingLink'
import { Redirect, useUnstableGlobalHref } from 'expo-router'
import { useEffect, useState } from 'react'

/** Opens the sign-in page, and afterwards the page that the person wanted to see. */
export function SignInFirst() {
  const [link] = useState(useUnstableGlobalHref())
  useEffect(() => {
    pendingLink.hold(link)
  }, [link])
  return <Redirect href="/sign-in" />
}
