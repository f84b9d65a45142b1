import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { ControlBand } from '@fendles/app/parts/lists/ControlBand'
import { pickCount } from '@fendles/app/parts/lists/filterRows'
import { type ListSheet, ListSheets } from '@fendles/app/parts/lists/ListSheets'
import type { List } from '@fendles/app/parts/lists/useList'
import type { ThingId } from '@fendles/core/ids/recordId'
import { numberWording } from '@fendles/core/wording/count'
import { HeaderControl } from '@fendles/design'
import { ChipOutlinedFillContext } from '@fendles/design/chips/chipOutlinedFill'
import { SearchIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { Href } from 'expo-router'
import { type ReactNode, useState } from 'react'
import type { MapEntry } from './mapEntry'
import { PlacesOnMap } from './PlacesOnMap'

type Props = {
  back?: Href
  list: List<MapEntry>
  switcher: ReactNode
  placeId: ThingId | null
  onShowList(): void
}

export function MapPage({ back, list, switcher, ...map }: Props) {
  const { color } = useTheme()
  const [sheet, setSheet] = useState<ListSheet | null>(null)
  const [isSearching, setIsSearching] = useState(false)
  const { table, view, context, source } = list
  return (
    <ScreenFrame
      testID="map-page"
      title="Map"
      eyebrow={pinnedWording(list)}
      back={back}
      controls={
        <>
          {switcher}
          <HeaderControl
            glyph={SearchIcon}
            label="Search for a place"
            onPress={() => setIsSearching(true)}
            testID="map-search"
          />
        </>
      }
      fills
      band={
        (source.data.length > 0 || !source.isFetched) && (
          <ChipOutlinedFillContext value={color.card}>
            <ControlBand
              table={table}
              view={view}
              context={context}
              source={source}
              onChange={list.change}
              onFilter={(field) => setSheet({ kind: 'filter', field })}
              onSort={() => setSheet({ kind: 'sort' })}
            />
          </ChipOutlinedFillContext>
        )
      }
    >
      <PlacesOnMap
        list={list}
        isTab={back === undefined}
        isSearching={isSearching}
        onSearchEnd={() => setIsSearching(false)}
        {...map}
      />
      <ListSheets list={list} open={sheet} onClose={() => setSheet(null)} />
    </ScreenFrame>
  )
}

function pinnedWording({ passing, view, source }: List<MapEntry>): string {
  // A space keeps the line's height, so that the title doesn't move when the number appears.
  if (!source.isFetched) return ' '
  const pinned = passing.filter(({ at }) => at !== null).length
  if (pinned > 0) return `${numberWording(pinned)} pinned`
  return pickCount(view.filters) > 0 ? 'None in this filter' : 'Nothing pinned yet'
}
