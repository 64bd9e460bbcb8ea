import { onMounted, onScopeDispose, reactive } from 'vue'
import { isJsonObject, textOf } from '@/core/records/jsonValue'
import { keepInTab, readFromTab } from '@/services/tabNotes'
import { type LoginForm, emptyLoginForm } from './loginForm'

const KEY = 'QIVORA_LOGIN_FORM'

/**
 * What is typed to sign in or up. Phones end the page while their users look for the code in another
 * application, so this tab keeps everything but the secrets.
 */
export function useLoginForm() {
  const form = reactive<LoginForm>({ ...emptyLoginForm(), ...readKept() })
  let isDone = false

  function keep(): void {
    const { mode, type, account, nickname } = form
    keepInTab(KEY, isDone ? null : { mode, type, account, nickname })
  }

  function forget(): void {
    isDone = true
    keep()
  }

  // A phone only covers the page at first, and tells it nothing when it ends it later.
  onMounted(() => document.addEventListener('visibilitychange', keep))
  onScopeDispose(() => document.removeEventListener('visibilitychange', keep))

  return { form, forget }
}

function readKept(): Partial<LoginForm> {
  const kept = readFromTab(KEY)
  if (!isJsonObject(kept)) return {}
  return {
    mode: kept.mode === 'register' ? 'register' : 'login',
    type: kept.type === 'password' ? 'password' : 'code',
    account: textOf(kept.account),
    nickname: textOf(kept.nickname),
  }
}
