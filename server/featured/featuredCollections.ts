/*
 * Builds the catalogue that the publisher writes to the database: short puzzles and endgames
 * spelled out here, joined with chapters and games computed in other modules. The two helpers fill
 * in what their kind has in common, so a literal entry gives little more than a title, a position
 * and its moves. A collection holds its games itself, leaves them to chapters, or does both, as
 * the model openings do. Order matters: collections are dated by their place in this list, and the
 * first game of the first one also serves as the sample for the edition's hash. Titles matter too,
 * since ids are made from them unless a game has a key.
 */
import { START_FEN } from '@/core/board/position'
import { openings } from '../openings/openings'
import type { FeaturedCollection, FeaturedGame } from './featuredCollection'
import { endingGames } from './endings'
import { lengthChapters, patternChapters } from './mateChapters'
import { playedOpenings } from './playedOpenings'

/**
 * For lines that end in mate by red. The note is worked out from the moves, so it can't disagree
 * with them when a solution is edited.
 */
function puzzle(title: string, fen: string, moves: string): FeaturedGame {
  // Red makes the first and the last move, so half the moves, rounded up, are red's: "马五进四 将5平6
  // 炮九平四" has three parts, and 3 / 2 becomes 2. Exactly one space must stand between moves, as a
  // second one would add an empty part to the count.
  const count = Math.ceil(moves.split(' ').length / 2)
  // The Chinese and the English text share one note, with a line break between them. As the only
  // note it takes the first place, which belongs to the position before any move.
  const comment = `红先，${count} 步杀。\nRed to move mates in ${count}.`
  return { title, fen, notes: [comment], moves, result: '1-0', cover: 'start' }
}

/**
 * Takes its comment from the caller, because an ending is explained by its plan and not by a
 * number of moves.
 */
function endgame(title: string, fen: string, comment: string, moves: string): FeaturedGame {
  // The result is fixed as a win for red, so a drawn ending can't be made with this helper. The
  // cover "start" has the publisher use this same position as the picture.
  return { title, fen, notes: [comment], moves, result: '1-0', cover: 'start' }
}

/** The puzzles have one solution each, and the endgames show the shortest way to win. */
export const featuredCollections: readonly FeaturedCollection[] = [
  {
    title: '基本杀法 · Basic checkmates',
    description:
      '棋手代代相传的杀法，每局只有一种解法。\nThe patterns that players have handed down, one solution each.',
    games: [
      puzzle('铁门栓 · The iron bolt', '2bak4/4a4/4b4/p7p/9/4C4/5R3/9/9/5K3 w', '车四进六'),
      puzzle('重炮 · Double cannon', '3aka3/9/9/p7p/4C4/9/9/1C7/9/4K4 w', '炮八平五'),
      puzzle('闷宫 · Smothered in the palace', '3ak4/4a4/9/p7p/9/9/2C6/9/9/4K4 w', '炮七进六'),
      puzzle(
        '马后炮 · Cannon behind the horse',
        '3ak4/4a4/9/p7p/C3N4/9/9/9/9/4K4 w',
        '马五进四 将5平6 炮九平四',
      ),
      puzzle(
        '八角马 · Horse on the far corner',
        '3k2b2/4a4/5N3/p7p/9/8R/9/9/9/4K4 w',
        '车一平六 士5进4 车六进三',
      ),
      puzzle(
        '钓鱼马 · The fishing horse',
        '3a1k3/4a3R/9/p7p/5N3/9/9/9/9/4K4 w',
        '马四进三 将6平5 车一进一',
      ),
      puzzle(
        '双车错 · Two rooks in turn',
        '4ka3/4a3R/9/p7p/9/6R2/9/9/9/4K4 w',
        '车一平五 将5平4 车三平六',
      ),
      puzzle(
        '卧槽马 · The horse at the trough',
        '2b1ka3/4a4/8N/p3p3p/9/9/9/5R3/9/4K4 w',
        '马一进三 将5平4 车四平六 士5进4 车六进五',
      ),
      puzzle(
        '大刀剜心 · A blade to the heart',
        '3ak1b2/4a4/9/p7p/2P6/6R2/9/8R/4p4/5K3 w',
        '车三进五 士5退6 车一平五 士4进5 车三平四',
      ),
      puzzle(
        '白脸将 · The bare-faced king',
        '3k5/4a4/3Pb4/p7p/9/9/9/9/7R1/4K4 w',
        '车二进八 象5退7 车二平三 士5退6 车三平四',
      ),
    ],
  },
  {
    title: '杀法练习 · Practice by pattern',
    description:
      '每章一种杀法，由易到难，步步将军。\nOne pattern to a chapter, from easy to hard, check after check.',
    games: [],
    chapters: patternChapters,
  },
  {
    title: '连将杀 · Mates by length',
    description:
      '各种杀法混合，按步数排列，越往后越难。\nAll patterns mixed, by the number of moves, harder and harder.',
    games: [],
    chapters: lengthChapters,
  },
  {
    title: '实用残局 · Practical endgames',
    description:
      '必胜与例和的残局，双方都走最顽强的着法。\nEndings that are won and endings that are drawn, with the best play of both sides.',
    games: [
      endgame(
        '单兵擒王 · Pawn against the bare king',
        '3k5/9/9/6P2/9/9/9/9/9/4K4 w',
        '兵走到宫心旁，帅占中路，黑将无路可走。\nThe pawn comes beside the heart of the palace, the king holds the centre, and black runs out of moves.',
        '兵三进一 将4进1 兵三进一 将4退1 兵三平四 将4进1 兵四平五 将4退1 帅五进一',
      ),
      endgame(
        '单车胜双士 · Rook against two advisors',
        '5a3/4k4/5a3/9/9/9/9/9/8R/3K5 w',
        '车捉双士，帅在侧面助攻。\nThe rook hunts the advisors while the king helps from the side.',
        '车一进六 将5进1 车一进二 将5退1 车一平四 将5进1 车四平五 士6退5 帅六进一 将5平6 车五退一',
      ),
      endgame(
        '单马擒单士 · Horse against one advisor',
        '4k4/4a4/9/9/9/9/4N4/9/9/4K4 w',
        '帅占要道，马先擒士，再困将。\nThe king holds the lines, the horse first takes the advisor and then shuts in the king.',
        '马五进六 将5平6 马六进七 士5进4 马七进八 士4退5 马八退六 将6平5 帅五进一 将5平6 马六退五 士5进4 马五进三 将6进1 帅五进一 将6进1 马三退二 士4退5 马二进四 士5退4 马四进二 士4进5 马二进三 将6退1 马三退五 将6退1 马五进七 将6进1 马七退六 将6退1 帅五平六',
      ),
      ...endingGames,
    ],
  },
  {
    title: '布局典范 · Model openings',
    description:
      '常见布局的主要变化，可逐着研读。\nThe main lines of the common openings, to be read move by move.',
    games: [
      ...openings.map(({ name, moves, idea }) => ({
        title: name,
        fen: START_FEN,
        notes: [idea],
        moves,
        result: '' as const,
        cover: 'end' as const,
      })),
      {
        title: '弃马十三着 · Thirteen moves for a horse',
        key: '古谱名局 · From the old books: 弃马十三着 · Thirteen moves for a horse',
        fen: START_FEN,
        notes: [
          '出自明代《橘中秘》（1632 年）：顺炮横车破直车，红方弃马抢攻，十三着成杀。\nFrom a manual of 1632: red gives up a horse for the attack and mates on the thirteenth move.',
        ],
        moves:
          '炮二平五 炮8平5 马二进三 马8进7 车一进一 车9平8 车一平六 车8进6 车六进七 马2进1 车九进一 炮2进7 炮八进五 马7退8 炮五进四 士6进5 车九平六 将5平6 前车进一 士5退4 车六平四 炮5平6 车四进六 将6平5 炮八平五',
        result: '1-0',
        cover: 'end',
      },
    ],
    chapters: [
      {
        title: '实战统计 · As they are played',
        description:
          '一千五百多局实战中最常见的着法。\nThe most common moves of more than 1,500 games.',
        games: playedOpenings,
      },
    ],
  },
]
