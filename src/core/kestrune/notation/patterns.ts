import { boardPattern } from '../position/position'

const figure = '车車俥马馬傌相象仕士炮包砲兵卒'
const number = '一二三四五六七八九壹贰叁肆伍陆柒捌玖１２３４５６７８９1-9'

/**
 * The patterns that tell notations and positions apart. They are fresh on every call: a pattern
 * that walks through a text remembers its place in it.
 */
function patterns() {
  return {
    FenLong: new RegExp(`${boardPattern}\\s[wbr]\\s+-\\s+-\\s+\\d+\\s+\\d+`),
    FenShort: new RegExp(`${boardPattern}\\s[wbr]`),
    FenMini: new RegExp(boardPattern),
    Chinese: new RegExp(
      `[${figure}帅帥将將前中后後一二三四五壹贰叁肆伍１２３４５1-5][${figure}${number}][进進退平][${number}]`,
      'g',
    ),
    Node: /[a-i]\d[a-i]\d/gi,
    ICCS: /[a-i]\d-[a-i]\d/gi,
    WXF: /[RNHBEAKCPrnhbeakcp+\-1-5][RNHBEAKCPrnhbeakcpd1-9+\-.][+\-.][1-9]/g,
    // Bounded runs of digits: an endless one would be tried again from each of its digits.
    QQNew: /\d{1,9} 32 \d{1,9} (\d{1,9}) (\d{1,9}) (\d{1,9}) (\d{1,9}) 0 \d{1,9} 0/g,
    Pawn: /[+\-2][1-9][+\-.][1-9]/,
    ShiJia: { test: isShiJia },
  }
}

function isShiJia(text: string): boolean {
  const moves = text.indexOf('Moves')
  const ends = text.indexOf('Ends')
  const comments = text.indexOf('CommentsEnd')
  return moves >= 0 && moves < ends && ends < comments
}

const { Chinese, ICCS, Node } = patterns()

/** A move of any notation, to be found in either case. */
export const anyMove = [
  Chinese.source,
  '[a-z+\\-=./][a-z1-9+\\-=./]{1,2}[+\\-=./][1-9]',
  ICCS.source,
  Node.source,
].join('|')

export { patterns as RegExp }
