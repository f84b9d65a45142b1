import { openShoppingList } from '@fendles/app/base/frame/navigation/openShoppingList'
import { useRead } from '@fendles/app/base/library/useRead'
import { SHOPPING_WORDING } from '@fendles/app/parts/shopping/shoppingWording'
import { leftToBuyRead } from '@fendles/client/reads/shoppingList'
import { ListGroup, Row } from '@fendles/design'
import { CartIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'

export function ShoppingRow() {
  const { secondary } = useTheme().color
  const { data } = useRead(leftToBuyRead())
  const left = data[0]?.left ?? 0
  return (
    <ListGroup>
      <Row
        title={SHOPPING_WORDING.shoppingList}
        lead={<CartIcon color={secondary} size={icon.row} />}
        trailing={left > 0 ? SHOPPING_WORDING.left(left) : undefined}
        chevron
        last
        onPress={openShoppingList}
        testID="home-shopping"
      />
    </ListGroup>
  )
}
