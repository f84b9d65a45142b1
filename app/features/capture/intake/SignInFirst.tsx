import { heldLink } from '@fendles/app/base/account/heldLink'
import { Redirect, useUnstableGlobalHref } from 'expo-router'
import { useEffect, useState } from 'react'

/** What somebody shares, and what a link brought for a new note. */
const OPENS_AFTER = /^\/((capture|share)\?|(note|fendles|invitation|fendle-invitation)\/)/

/** Leads to the sign-in. Some links open after it. */
export function SignInFirst() {
  const [link] = useState(useUnstableGlobalHref())
  useEffect(() => {
    if (OPENS_AFTER.test(link)) heldLink.hold(link)
  }, [link])
  return <Redirect href="/sign-in" />
}
