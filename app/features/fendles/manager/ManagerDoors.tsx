import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { RecentChangesSheet } from '@fendles/app/parts/fendles/editor/RecentChangesSheet'
import { useDeletedFendles } from '@fendles/app/parts/fendles/fendleReads'
import { ListGroup, Row } from '@fendles/design'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { SMART_FENDLES } from '../smart/openSmartFendle'

export function ManagerDoors() {
  const { data: deleted } = useDeletedFendles()
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <ListGroup extra={styles.doors}>
        <Row title="Smart fendles" chevron onPress={() => openPage(SMART_FENDLES)} />
        <Row
          title="Recent changes"
          trailing={deleted.length > 0 ? `${deleted.length} deleted` : undefined}
          chevron
          last
          onPress={() => setOpen(true)}
        />
      </ListGroup>
      <RecentChangesSheet visible={isOpen} onClose={() => setOpen(false)} />
    </>
  )
}

const styles = StyleSheet.create({
  doors: { marginBottom: space.s5 },
})
