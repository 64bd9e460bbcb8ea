/** Equations that may contradict each other: a row for each unknown, whose last column holds the right side. */
export type Sums = readonly Float64Array[]

export function noEquations(unknowns: number): Sums {
  return Array.from({ length: unknowns }, () => new Float64Array(unknowns + 1))
}

/** Its factors, then what they should come to. */
export function addEquation(sums: Sums, equation: ArrayLike<number>, weight = 1) {
  for (const [row, sum] of sums.entries()) {
    const factor = weight * equation[row]
    if (factor === 0) continue
    for (let column = 0; column < sum.length; column++) sum[column] += factor * equation[column]
  }
}

/** What comes nearest to all of them, found as Gauss and Jordan did. */
export function solve(sums: Sums): number[] | null {
  const rows = [...sums]
  const size = rows.length
  for (let column = 0; column < size; column++) {
    let pivot = column
    for (let row = column; row < size; row++) {
      if (Math.abs(rows[row][column]) > Math.abs(rows[pivot][column])) pivot = row
    }
    if (Math.abs(rows[pivot][column]) < 1e-12) return null
    ;[rows[column], rows[pivot]] = [rows[pivot], rows[column]]
    for (let row = 0; row < size; row++) {
      if (row === column) continue
      const share = rows[row][column] / rows[column][column]
      for (let i = column; i <= size; i++) rows[row][i] -= share * rows[column][i]
    }
  }
  return rows.map((row, i) => row[size] / row[i])
}
