/** A node of any tree of moves. */
export interface Branching<Node> {
  next: Node[]
}

/** Every node from the top down, a node before its children, children in order unless told otherwise. */
export function* walkPreOrder<Node extends Branching<Node>>(
  top: Node,
  childrenOf: (node: Node) => readonly Node[] = (node) => node.next,
): Generator<Node, void> {
  const pending = [top]
  for (let node = pending.pop(); node; node = pending.pop()) {
    yield node
    const children = childrenOf(node)
    for (let index = children.length - 1; index >= 0; index--) pending.push(children[index])
  }
}

/** Every node of a tree, children before their parent, children in order. */
export function listPostOrder<Node extends Branching<Node>>(top: Node): Node[] {
  const pending = [top]
  const nodes: Node[] = []
  for (let node = pending.pop(); node; node = pending.pop()) {
    nodes.push(node)
    for (const child of node.next) pending.push(child)
  }
  return nodes.toReversed()
}

/** The child that continues the main line. An index that doesn't exist means the first. */
export function defaultChild<Node extends Branching<Node> & { defaultIndex: number }>(
  node: Node,
): Node | undefined {
  return node.next[node.defaultIndex] ?? node.next[0]
}

/** The children with the default one first, for formats that can't mark it. */
export function defaultFirst<Node extends Branching<Node> & { defaultIndex: number }>({
  next,
  defaultIndex,
}: Node): readonly Node[] {
  const main = next[defaultIndex]
  return main && defaultIndex > 0 ? [main, ...next.filter((child) => child !== main)] : next
}

/** How many moves lead to a node. */
export function countPlies<Node extends { parent: Node | null }>(from: Node): number {
  let plies = 0
  for (let node = from; node.parent; node = node.parent) plies += 1
  return plies
}

/** A node and those that continue the main line from it. */
export function mainLineNodes<Node extends Branching<Node> & { defaultIndex: number }>(
  from: Node,
): Node[] {
  const nodes = [from]
  for (let next = defaultChild(from); next; next = defaultChild(next)) nodes.push(next)
  return nodes
}

/** The nodes from the root to a node and on along the main line. */
export function lineThroughNode<
  Node extends Branching<Node> & { defaultIndex: number; parent: Node | null },
>(node: Node | null | undefined): Node[] {
  if (!node) return []
  const path: Node[] = []
  for (let at = node.parent; at; at = at.parent) path.push(at)
  return [...path.toReversed(), ...mainLineNodes(node)]
}

/** The last node of the main line from here. */
export function findLeaf<Node extends Branching<Node> & { defaultIndex: number }>(
  from: Node,
): Node {
  let leaf = from
  for (let next = defaultChild(leaf); next; next = defaultChild(leaf)) leaf = next
  return leaf
}

export function findRoot<Node extends { parent: Node | null }>(from: Node): Node {
  let root = from
  while (root.parent) root = root.parent
  return root
}
