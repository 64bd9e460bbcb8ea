/*
 * Finds users by id, address or WeChat id, shapes them for clients and checks new nicknames and
 * passwords. The finders differ just in the condition they hand to `findWhere`, so they give the
 * same columns, and undefined when no row matches.
 */
import { SHORTEST_PASSWORD, isNickname } from '@/core/accountRules'
import { type Connection, firstRow } from '../database/database'
import { type SqlText, sql } from '../database/sql'
import { Refusal } from '../http/reply'
import { type Address, addressColumn } from './address'

export interface User {
  id: string
  nickname: string
  email: string | null
  phone: string | null
  wechat_id: string | null
  password_hash: string | null
  avatar_id: string | null
}

export function findUser(connection: Connection, id: string): Promise<User | undefined> {
  // Qualified, because the joined `avatars` has an `id` as well.
  return findWhere(connection, sql`users.id = ${id}`)
}

export function findByAddress(connection: Connection, address: Address): Promise<User | undefined> {
  return findWhere(connection, sql`${addressColumn(address)} = ${address.value}`)
}

export function findByWechat(connection: Connection, wechatId: string): Promise<User | undefined> {
  return findWhere(connection, sql`wechat_id = ${wechatId}`)
}

function findWhere(connection: Connection, condition: SqlText): Promise<User | undefined> {
  // The LEFT JOIN keeps users without a picture; their `avatar_id` is null.
  return firstRow<User>(
    connection,
    sql`SELECT users.id, nickname, email, phone, wechat_id, password_hash, avatars.id AS avatar_id
        FROM users LEFT JOIN avatars ON avatars.user_id = users.id
        WHERE ${condition}`,
  )
}

/** The user as screens know it, through one of the account's sign-ins. */
export function presentUser(user: User, { hasFreshCode }: { hasFreshCode: boolean }) {
  // The password hash and the WeChat id leave the server as yes or no, not as values.
  return {
    id: user.id,
    nickname: user.nickname,
    email: user.email,
    phone: user.phone,
    avatar_url: user.avatar_id ? `/api/users/avatar/${user.avatar_id}` : null,
    has_password: user.password_hash !== null,
    needs_old_password: user.password_hash !== null && !hasFreshCode,
    has_wechat: user.wechat_id !== null,
  }
}

export function checkNickname(text: string): string {
  if (!isNickname(text)) throw new Refusal('nicknameInvalid')
  // The untrimmed text was checked, but what callers store has no spaces around it.
  return text.trim()
}

export function checkNewPassword(password: string): string {
  // Counts UTF-16 units, spaces included; the password is returned untrimmed.
  if (password.length < SHORTEST_PASSWORD) throw new Refusal('passwordTooShort')
  return password
}
