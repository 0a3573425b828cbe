/** An ISO time in milliseconds; 0 for one that is missing or unreadable. */
export const timeOf = (time: string | null | undefined): number => Date.parse(time ?? '') || 0

/** A sorted copy. Rows of the same time keep their order. */
export function newestFirst<Row>(rows: readonly Row[], timeIn: (row: Row) => string | undefined): Row[] {
  return rows
    .map((row) => ({ row, at: timeOf(timeIn(row)) }))
    .sort((a, b) => b.at - a.at)
    .map(({ row }) => row)
}
