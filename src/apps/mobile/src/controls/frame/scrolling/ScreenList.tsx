import type { FlashListProps, FlashListRef } from '@shopify/flash-list'
import { type ReactNode, type Ref, type RefObject, useImperativeHandle, useRef, useState } from 'react'
import { type NativeScrollEvent, type NativeSyntheticEvent, View } from 'react-native'
import { useStill } from '../../../theme/still'
import { followsEnd, type ScrollPlace } from './followEnd'
import { RowMemory, RowPlace } from './rowMemory'
import { type BodyProps, useBody } from './ScreenScroll'
import { createSideways, SidewaysMoves } from './sideways'
import { VirtualList } from './VirtualList'

export interface ListHandle {
  scrollToTop(): void
  /** A thread follows its end again from here on: call it when the person sends. */
  scrollToEnd(): void
  /** Brings a row into the upper part of the window, or to `above` points under its top. */
  scrollToIndex(index: number, above?: number): void
}

interface ListProps<Item>
  extends BodyProps,
    Pick<
      FlashListProps<Item>,
      'onEndReached' | 'onStartReached' | 'onStartReachedThreshold' | 'onViewableItemsChanged' | 'numColumns'
    > {
  ref?: Ref<ListHandle>
  data: readonly Item[] | undefined
  keyOf: (item: Item) => string
  /** A row that leaves the window is taken down: what must outlast that it keeps by `rowMemory`, or the screen does. */
  row: (item: Item, index: number) => ReactNode
  /** For rows of several kinds, such as headings between items. */
  kindOf?: (item: Item) => string
  /** Hands a drawn row the next item instead of making a new row: faster, for rows that keep nothing. */
  recycle?: boolean
  /** Scroll with the rows, before and after them. */
  header?: ReactNode
  footer?: ReactNode
  /** Stands while there are no rows. */
  empty?: ReactNode
}

interface RowsProps<Item> extends ListProps<Item> {
  list: RefObject<FlashListRef<Item> | null>
  more: Partial<FlashListProps<Item>>
}

function Rows<Item>(props: RowsProps<Item>) {
  const {
    list,
    more,
    data,
    keyOf,
    row,
    kindOf,
    recycle,
    header,
    footer,
    empty,
    gap = 10,
    numColumns = 1,
  } = props
  const { padding, scrolling } = useBody(props)
  // Each cell of a grid brings half the gap at its sides.
  const side = numColumns > 1 ? gap / 2 : 0
  const cell = { paddingBottom: gap, paddingHorizontal: side }
  const [memory] = useState(() => new Map<string, unknown>())
  const [sideways] = useState(createSideways)
  return (
    <RowMemory value={recycle ? null : memory}>
      <SidewaysMoves value={sideways}>
        <VirtualList
          {...scrolling}
          {...more}
          ref={list}
          data={data}
          numColumns={numColumns}
          keyExtractor={keyOf}
          getItemType={kindOf}
          renderItem={({ item, index }) => {
            const drawn = gap === 0 ? row(item, index) : <View style={cell}>{row(item, index)}</View>
            if (recycle) return <>{drawn}</>
            const key = keyOf(item)
            return (
              <RowPlace key={key} value={key}>
                {drawn}
              </RowPlace>
            )
          }}
          ListHeaderComponent={header ? <View style={[cell, { gap }]}>{header}</View> : null}
          ListFooterComponent={footer ? <View style={{ paddingHorizontal: side, gap }}>{footer}</View> : null}
          ListEmptyComponent={empty ? <View style={cell}>{empty}</View> : null}
          contentContainerStyle={{ ...padding, paddingHorizontal: padding.paddingHorizontal - side }}
          onEndReached={props.onEndReached}
          onStartReached={props.onStartReached}
          onStartReachedThreshold={props.onStartReachedThreshold}
          onViewableItemsChanged={props.onViewableItemsChanged}
        />
      </SidewaysMoves>
    </RowMemory>
  )
}

const placeOf = (above?: number) => (above === undefined ? { viewPosition: 0.3 } : { viewOffset: -above })

// A row that comes in at the top is to be seen, not kept above the window.
const PLAIN = { maintainVisibleContentPosition: { disabled: true } }

/** A body of any length, of which only the rows in view are drawn. They stand 10 apart unless `gap` is given. */
export function ScreenList<Item>({ ref, ...props }: ListProps<Item>) {
  const list = useRef<FlashListRef<Item>>(null)
  const animated = !useStill()
  useImperativeHandle(ref, () => ({
    scrollToTop: () => list.current?.scrollToOffset({ offset: 0, animated }),
    scrollToEnd: () => list.current?.scrollToEnd({ animated }),
    scrollToIndex: (index, above) => void list.current?.scrollToIndex({ index, animated, ...placeOf(above) }),
  }))
  return <Rows {...props} list={list} more={PLAIN} />
}

/** Rows are placed by a guess until they are measured; for this long the list may still move itself to mend that. */
const SETTLE_MS = 700

interface ThreadProps<Item> extends ListProps<Item> {
  /** The person has left the end, or is back there. */
  onFollowingChange?: (following: boolean) => void
  /** For a thread that is short when it opens: it fills the window from the top, so a growing row moves no other. */
  fromTop?: boolean
  /** Opens with this row at the top of the window, instead of at the end. */
  openAt?: number
}

/**
 * A list, oldest first, that opens at its end and stays there as rows come or grow and as the keyboard rises, for
 * as long as the person has not scrolled away. Older rows can be put in front (`onStartReached`) without a jump.
 * Give it the conversation's id as `key`.
 */
export function ScreenThread<Item>({
  ref,
  onFollowingChange,
  fromTop = false,
  openAt,
  ...props
}: ThreadProps<Item>) {
  const list = useRef<FlashListRef<Item>>(null)
  const animated = !useStill()
  const following = useRef(openAt === undefined)
  const place = useRef<ScrollPlace>({ offset: 0, content: 0, window: 0 })

  const contentHeight = useRef(0)
  const settlesAt = useRef(0)

  const setFollowing = (next: boolean) => {
    if (next === following.current) return
    following.current = next
    onFollowingChange?.(next)
  }
  const keepAtEnd = () => {
    if (following.current) list.current?.getNativeScrollRef()?.scrollToEnd({ animated: false })
  }
  const onContentSizeChange = (_width: number, height: number) => {
    if (Math.abs(height - contentHeight.current) > place.current.window)
      settlesAt.current = Date.now() + SETTLE_MS
    contentHeight.current = height
    keepAtEnd()
  }
  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = nativeEvent
    const now = { offset: contentOffset.y, content: contentSize.height, window: layoutMeasurement.height }
    if (following.current && Date.now() < settlesAt.current) keepAtEnd()
    else setFollowing(followsEnd(following.current, place.current, now))
    place.current = now
  }
  useImperativeHandle(ref, () => ({
    scrollToTop() {
      setFollowing(false)
      list.current?.scrollToOffset({ offset: 0, animated })
    },
    scrollToEnd() {
      setFollowing(true)
      settlesAt.current = Date.now() + SETTLE_MS
      keepAtEnd()
    },
    scrollToIndex(index, above) {
      setFollowing(false)
      void list.current?.scrollToIndex({ index, animated, ...placeOf(above) })
    },
  }))
  return (
    <Rows
      {...props}
      list={list}
      more={{
        maintainVisibleContentPosition: { startRenderingFromBottom: !fromTop },
        initialScrollIndex: openAt,
        onScroll,
        onContentSizeChange,
        onScrollBeginDrag: () => {
          settlesAt.current = 0
        },
        onLayout: keepAtEnd,
      }}
    />
  )
}
