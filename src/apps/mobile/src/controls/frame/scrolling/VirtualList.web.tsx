import type { FlashListProps } from '@shopify/flash-list'
import { useIsFocused } from 'expo-router'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { Freeze } from 'react-freeze'
import { ScrollView } from 'react-native'
import { useLateCode } from '../../useLateCode'
import { ListCell } from './ListCell'

const ON_PAGE = {
  CellRendererComponent: ListCell,
  // As on the phone. Left alone, the list draws twice as far beyond the window in a browser.
  drawDistance: 250,
  // The list's default scroll view has two animation wrappers, which render again for each row that scrolls in.
  renderScrollComponent: ScrollView,
  scrollEventThrottle: 1,
}

const loadList = () => import('@shopify/flash-list')

/** The web build starts without the list's code: the first list that is drawn fetches it. */
export function VirtualList<Item>(props: FlashListProps<Item>) {
  const code = useLateCode(loadList)
  if (!code) return null
  return (
    <WhileLaidOut>
      <code.FlashList {...ON_PAGE} {...props} />
    </WhileLaidOut>
  )
}

const BOX = { display: 'flex', flexDirection: 'column', flex: 1, minHeight: 0 } as const

/**
 * A browser gives a covered screen no size. A list that measured its rows then would take them all for empty,
 * and draw too many or none: it rests until its screen shows again, be that through a see-through one.
 */
function WhileLaidOut({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  const isFocused = useIsFocused()
  const [showsThrough, setShowsThrough] = useState(false)
  useLayoutEffect(() => {
    const element = box.current
    if (isFocused || !element) return
    const look = () => setShowsThrough(element.clientWidth > 0)
    look()
    const observer = new ResizeObserver(look)
    observer.observe(element)
    return () => {
      observer.disconnect()
      setShowsThrough(false)
    }
  }, [isFocused])
  return (
    <div ref={box} style={BOX}>
      <Freeze freeze={!isFocused && !showsThrough}>{children}</Freeze>
    </div>
  )
}
