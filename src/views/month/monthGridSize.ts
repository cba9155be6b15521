// How large the cells of the month are, and what they leave for the day beside them.

const minCellHeight = 64
const maxCellWidth = 200
const panelMinWidth = 380
const panelMaxWidth = 640

interface MonthCellSize {
  cellWidth: number
  cellHeight: number
  scrolls: boolean
}

/** Cells are never wider than tall. */
export function computeMonthCellSize(areaWidth: number, areaHeight: number, rows: number): MonthCellSize {
  const cellHeight = Math.max(minCellHeight, Math.floor(areaHeight / rows))
  const cellWidth = Math.max(1, Math.min(Math.floor(areaWidth / 7), cellHeight, maxCellWidth))
  return { cellWidth, cellHeight, scrolls: cellHeight * rows > areaHeight }
}

/** The docked day gets a third of the view, or more where the cells can't fill the rest. */
export function computeDockedPanelWidth(viewWidth: number, gridHeight: number, rows: number): number {
  const { cellWidth } = computeMonthCellSize(Number.POSITIVE_INFINITY, gridHeight, rows)
  const leftover = gridHeight > 0 ? viewWidth - 7 * cellWidth : 0
  return Math.round(Math.min(panelMaxWidth, Math.max(panelMinWidth, viewWidth / 3, leftover)))
}
