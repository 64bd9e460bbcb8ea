/**
 * Gives each row a column of its own, so that the costs together are the least possible. There are at least as many
 * columns as rows. Rows come in one after the other: each takes the cheapest place, for which those before it may
 * move on, and prices remember what a column is worth to them.
 */
export function assignCheaply(costs: readonly (readonly number[])[]): number[] {
  const columns = costs[0].length
  const [rowPrices, prices] = [new Float64Array(costs.length), new Float64Array(columns + 1)]
  // The last column stands for the row that is looking for a place.
  const rowOf = new Int32Array(columns + 1).fill(-1)
  for (const row of costs.keys()) {
    rowOf[columns] = row
    const [detours, before] = [new Float64Array(columns).fill(Infinity), new Int32Array(columns)]
    const isReached = new Uint8Array(columns + 1)
    let column = columns
    while (rowOf[column] >= 0) {
      isReached[column] = 1
      const mover = rowOf[column]
      let nearest = -1
      for (let other = 0; other < columns; other++) {
        if (isReached[other]) continue
        const detour = costs[mover][other] - rowPrices[mover] - prices[other]
        if (detour < detours[other]) {
          detours[other] = detour
          before[other] = column
        }
        if (nearest < 0 || detours[other] < detours[nearest]) nearest = other
      }
      const distance = detours[nearest]
      for (let other = 0; other <= columns; other++) {
        if (isReached[other]) {
          rowPrices[rowOf[other]] += distance
          prices[other] -= distance
        } else if (other < columns) detours[other] -= distance
      }
      column = nearest
    }
    while (column < columns) {
      rowOf[column] = rowOf[before[column]]
      column = before[column]
    }
  }
  const columnOf = costs.map(() => 0)
  for (let column = 0; column < columns; column++) {
    if (rowOf[column] >= 0) columnOf[rowOf[column]] = column
  }
  return columnOf
}
