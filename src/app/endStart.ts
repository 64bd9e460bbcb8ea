import { reloadOnce } from './reloadOnce'

/** The texts of this release may be gone, and with them the words for a dialog. So these stand here in two languages. */
export function endStart(): void {
  if (reloadOnce()) return
  const offer = document.createElement('p')
  offer.setAttribute('role', 'alert')
  const again = document.createElement('a')
  again.href = window.location.href
  again.textContent = '重新加载 · Reload'
  again.addEventListener('click', () => window.location.reload())
  offer.append('页面资源加载失败 · Page resources could not load ', again)
  const place = document.querySelector('.start-up-copy') ?? document.body
  place.prepend(offer)
}
