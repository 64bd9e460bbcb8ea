/**
 * Endings of which books know more than the network does. Most are held by the weaker side: the network
 * adds up what the pieces are worth, and takes a lone cannon for a good lead, although that never mates
 * without an advisor to jump over. All of these were played out from many positions.
 */
import { ADVISOR, BISHOP, materialOf } from './board'

// The pieces that can attack, one digit for each kind: rooks, cannons, knights, pawns.
const NOTHING: u32 = 0
const PAWN: u32 = 0x0001
const KNIGHT: u32 = 0x0010
const CANNON: u32 = 0x0100
const ROOK: u32 = 0x1000
const ALL_GUARDS: u32 = 4

function countOf(kind: i32, material: u32): u32 {
  return (material >> <u32>(kind << 2)) & 15
}

/** A second line of defence beside the guards is enough against a rook. */
function keepsRookOut(material: u32): bool {
  const bishops = countOf(BISHOP, material)
  if ((material & (KNIGHT << 16)) != 0) return bishops == 2
  return (material & (CANNON << 16)) != 0 && (bishops == 2 || countOf(ADVISOR, material) == 2)
}

/** Whether the owner hardly wins, however well he stands. */
export function isHeld(owner: i32): bool {
  const own = materialOf(owner)
  const other = materialOf(owner ^ 1)
  const bishops = countOf(BISHOP, other)
  const guards = countOf(ADVISOR, other) + bishops
  switch (own >> 16) {
    case NOTHING:
      return true
    case PAWN:
      return guards >= 1
    case KNIGHT:
      return guards >= 2
    case CANNON:
      return countOf(ADVISOR, own) == 0 || (guards >= 2 && bishops >= 1)
    case ROOK:
      return guards == ALL_GUARDS || keepsRookOut(other)
    case PAWN + PAWN:
    case KNIGHT + PAWN:
    case CANNON + PAWN:
    case CANNON + CANNON:
      return guards == ALL_GUARDS
    default:
      return false
  }
}

/** Pawns alone beat guards alone when all but one of them make up for two guards each. */
export function pawnsWin(owner: i32): bool {
  const attackers = materialOf(owner) >> 16
  const other = materialOf(owner ^ 1)
  if (attackers == NOTHING || attackers > 5 * PAWN || other >> 16 != NOTHING) return false
  return countOf(ADVISOR, other) + countOf(BISHOP, other) <= 2 * (attackers - PAWN)
}
