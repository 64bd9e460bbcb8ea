import { Captcha } from './accounts/captcha'
import { type SendMessage, createMessenger } from './accounts/messenger'
import { Passwords } from './accounts/passwords'
import { SignIns } from './accounts/signIns'
import type { Database } from './database/database'
import { type Need, copyKeeper, roomKeeper } from './database/room'
import { type AddressOfClient, addressReader } from './http/clientAddress'
import { type Secrets, loadSecrets } from './secrets'
import type { Settings } from './settings'

/** What the endpoints work with. */
export interface Services {
  settings: Settings
  database: Database
  secrets: Secrets
  signIns: SignIns
  passwords: Passwords
  captcha: Captcha
  sendMessage: SendMessage
  addressOf: AddressOfClient
  /** Refuses what the disk has no room for. */
  checkRoom: (need: Need) => Promise<void>
  /** Refuses a copy of so many bytes that the disk has no room for, within its transaction. */
  checkCopy: (bytes: number) => Promise<void>
}

export function createServices(settings: Settings, database: Database): Services {
  const secrets = loadSecrets(settings.dataFolder, settings.secret)
  return {
    settings,
    database,
    secrets,
    signIns: new SignIns(database, secrets),
    passwords: new Passwords(),
    captcha: new Captcha(database, secrets, settings.captcha),
    sendMessage: createMessenger(settings),
    addressOf: addressReader(settings.trustedProxies),
    // An outside database has a disk of its own, which its own server watches.
    checkRoom: settings.databaseUrl ? async () => {} : roomKeeper(database, settings.dataFolder),
    checkCopy: settings.databaseUrl ? async () => {} : copyKeeper(settings.dataFolder),
  }
}
