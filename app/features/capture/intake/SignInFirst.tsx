import { pendingLink } from '@fendles/app/base/account/pendingLink'
import { Redirect, useUnstableGlobalHref } from 'expo-router'
import { useEffect, useState } from 'react'

/** Links that are opened again after signing in: shared content, new notes, notes, fendles and invitations. */
const OPENS_AFTER_SIGN_IN = /^\/((capture|share)\?|(note|fendles|invitation|fendle-invitation)\/)/

/** Opens the sign-in page. Some links are opened afterwards. */
export function SignInFirst() {
  const [link] = useState(useUnstableGlobalHref())
  useEffect(() => {
    if (OPENS_AFTER_SIGN_IN.test(link)) pendingLink.hold(link)
  }, [link])
  return <Redirect href="/sign-in" />
}
