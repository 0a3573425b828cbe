/*
 * Shows changed lines as "+3 -1"; the nested deleted count inherits font and size.
 */
import { Txt } from '../../controls/Txt'

export function DiffCounts({ added, deleted, size = 12 }: { added: number; deleted: number; size?: number }) {
  return (
    <Txt fixed font="mono" size={size} color="pos" style={{ flexShrink: 0 }}>
      {`+${added} `}
      <Txt color="neg">{`-${deleted}`}</Txt>
    </Txt>
  )
}
