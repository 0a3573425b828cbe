import { type CSSProperties, type ReactNode, type RefObject, useEffectEvent, useLayoutEffect } from 'react'

interface ListCellProps {
  ref: RefObject<HTMLDivElement | null>
  style: CSSProperties
  onLayout(event: { nativeEvent: { layout: { width: number; height: number } } }): void
  children: ReactNode
}

/**
 * What a list puts around each row in a browser. All cells are drawn again whenever a row above them turns out to be
 * of another height than guessed, so this is a bare element: a `View` costs several times as much.
 */
export function ListCell({ ref, style, onLayout, children }: ListCellProps) {
  const report = useEffectEvent((cell: Element) =>
    onLayout({ nativeEvent: { layout: { width: cell.clientWidth, height: cell.clientHeight } } }),
  )
  // A layout effect, because it stops observing before the cell is removed or hidden, and reports a size of 0.
  useLayoutEffect(() => {
    const cell = ref.current
    if (!cell) return
    const observer = new ResizeObserver(() => report(cell))
    observer.observe(cell)
    return () => observer.disconnect()
  }, [ref])
  return (
    <div ref={ref} style={{ display: 'flex', zIndex: 0, contain: 'layout', ...style }}>
      {children}
    </div>
  )
}
