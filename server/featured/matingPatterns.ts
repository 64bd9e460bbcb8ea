/**
 * Holds the Chinese and English name and explanation of each mating pattern, under the key by
 * which the studies refer to it. The key's type is derived from the table, and a guard admits
 * plain strings to that type. The order of the entries is the order of the pattern chapters, since
 * these are set up by walking through the keys. A new entry gets a chapter unless mateChapters
 * excludes it, and then needs at least one study, because publishing takes a collection's picture
 * from its first game. Names go into chapter titles, and so into the ids of those chapters.
 */
interface PatternTexts {
  name: readonly [chinese: string, english: string]
  /** Why it is mate: said at the last move, and of the chapter. */
  idea: readonly [chinese: string, english: string]
}

/** The patterns in which the studies end. Those with a chapter of their own come first, as one learns them. */
export const matingPatterns = {
  doubleCannon: {
    name: ['重炮', 'Double cannon'],
    idea: [
      '两炮同线，后炮以前炮为架将军，无子可垫。',
      'Two cannons on one line: the rear one checks over the front one, and nothing can come between.',
    ],
  },
  cannonBehindHorse: {
    name: ['马后炮', 'Cannon behind the horse'],
    idea: [
      '马看住将左右的出路，炮在马后将军。',
      'The horse guards the squares beside the king, and the cannon checks from behind it.',
    ],
  },
  smotheredByCannon: {
    name: ['闷宫', 'Smothered palace'],
    idea: [
      '黑将的出路被自己的子堵死，一炮成杀。',
      'Black’s own pieces shut in their king, and one cannon mates.',
    ],
  },
  ironBolt: {
    name: ['铁门栓', 'Iron bolt'],
    idea: [
      '炮镇中路，使守子动弹不得，车或兵在将旁成杀。',
      'A cannon on the middle file pins the defenders, and rook or pawn mates beside the king.',
    ],
  },
  troughHorse: {
    name: ['卧槽马', 'Horse at the trough'],
    idea: [
      '马卧在底象前的槽位，将军或封住将的出路。',
      'The horse stands in front of the elephant’s home square, where it checks or takes the king’s way out.',
    ],
  },
  elbowHorse: {
    name: ['挂角马', 'Elbow horse'],
    idea: [
      '马挂在九宫的外角，将军或封住将的出路。',
      'The horse stands on an outer corner of the palace, where it checks or takes the king’s way out.',
    ],
  },
  fishingHorse: {
    name: ['钓鱼马', 'Fishing horse'],
    idea: [
      '马在九宫外侧控制两个要点，将无处可躲。',
      'From beside the palace the horse covers two of its points, and the king can’t hide.',
    ],
  },
  twoRooks: {
    name: ['双车错', 'Two rooks in turn'],
    idea: [
      '双车配合成杀，缺一不可。',
      'The rooks work together: without either it would be no mate.',
    ],
  },
  heartBlade: {
    name: ['大刀剜心', 'Blade to the heart'],
    idea: [
      '弃车杀掉中士，引开守子，随即成杀。',
      'A rook gives itself up for the advisor in the middle, and the next move mates.',
    ],
  },
  smotheredByHorse: {
    name: ['马闷杀', 'Smothered by the horse'],
    idea: [
      '黑将的出路被自己的子堵死，一马成杀。',
      'Black’s own pieces shut in their king, and one horse mates.',
    ],
  },
  bareKing: {
    name: ['白脸将', 'Bare-faced king'],
    idea: [
      '红帅占住一条线，黑将不能走到那里。',
      'The red king holds an open file, which the black king may not enter.',
    ],
  },
  seabed: {
    name: ['海底捞月', 'Moon from the seabed'],
    idea: ['车或炮沉到黑将身后将军。', 'Rook or cannon checks from behind the king.'],
  },
  doubleCheck: {
    name: ['双将', 'Double check'],
    idea: ['两子同时将军，黑方顾此失彼。', 'Two pieces check at once, more than black can answer.'],
  },
  twoHorses: {
    name: ['双马', 'Two horses'],
    idea: [
      '双马配合成杀，缺一不可。',
      'The horses work together: without either it would be no mate.',
    ],
  },
  pawnEscort: {
    name: ['送佛归殿', 'Escorted home'],
    idea: [
      '小兵步步将军，把黑将逼回底线成杀。',
      'A pawn checks again and again until the king is back on its home rank.',
    ],
  },
  rookAndHorse: {
    name: ['车马', 'Rook and horse'],
    idea: [
      '两子配合成杀，缺一不可。',
      'The two work together: without either it would be no mate.',
    ],
  },
  rookAndCannon: {
    name: ['车炮', 'Rook and cannon'],
    idea: [
      '两子配合成杀，缺一不可。',
      'The two work together: without either it would be no mate.',
    ],
  },
  horseAndCannon: {
    name: ['马炮', 'Horse and cannon'],
    idea: [
      '两子配合成杀，缺一不可。',
      'The two work together: without either it would be no mate.',
    ],
  },
  pawn: {
    name: ['兵杀', 'Pawn mate'],
    idea: ['过河的兵在杀局中不可缺少。', 'Without the pawn near the palace it would be no mate.'],
  },
  rook: { name: ['车杀', 'Rook mate'], idea: ['车将军成杀。', 'The rook gives the last check.'] },
  horse: {
    name: ['马杀', 'Horse mate'],
    idea: ['马将军成杀。', 'The horse gives the last check.'],
  },
  cannon: {
    name: ['炮杀', 'Cannon mate'],
    idea: ['炮将军成杀。', 'The cannon gives the last check.'],
  },
} as const satisfies Record<string, PatternTexts>

/**
 * Derived from the table, so a new entry widens the type by itself and a removed one makes the
 * compiler point at code that still names it. The compiler doesn't check the pattern names inside
 * the lines of mates.json, so a renamed key has to be changed there as well.
 */
export type MatingPattern = keyof typeof matingPatterns

/**
 * The way from a plain string to a pattern. readStudy throws when it answers false, so a misspelt
 * study stops the loading of the chapters, and shareOut filters with it to give the keys of the
 * table their narrow type back.
 */
export function isMatingPattern(name: string): name is MatingPattern {
  // Looks at the table's own keys only. With the "in" operator, inherited names such as "toString"
  // would pass for patterns. Case counts: "rook" is one, "Rook" is not.
  return Object.hasOwn(matingPatterns, name)
}
