/*
 * Turns the key of a message and a language into the finished text a user reads. Two tables hold
 * four texts for an entry, and the place of the language in `SUPPORTED_LANGUAGES` picks the column
 * in both, so a sentence and the field name set into it come out in the same language. A refused
 * request passes through here in two steps: `languageOf` reads the browser's header, then `word`
 * picks the text and fills its placeholders. Adding or reordering a language therefore means
 * changing `Words` and the entries of both tables together, as the texts carry no language mark of
 * their own.
 */
import { type Language, SUPPORTED_LANGUAGES, languageFor } from '@/core/languages'

/** One text for each language, in the order of `SUPPORTED_LANGUAGES`. */
type Words = [string, string, string, string]

/**
 * What the server words itself: refusals that say more than "it failed", and what it sends by mail.
 */
const WORDS = {
  accountExists: [
    '该账号已注册，请直接登录',
    '該帳號已註冊，請直接登入',
    'This account already exists. Please sign in.',
    'Tài khoản này đã tồn tại. Vui lòng đăng nhập.',
  ],
  accountInvalid: [
    '手机号或邮箱格式不正确',
    '手機號碼或電子郵件格式不正確',
    'That phone number or email is not valid',
    'Số điện thoại hoặc email không hợp lệ',
  ],
  captchaFailed: [
    '验证未通过，请重试',
    '驗證未通過，請重試',
    'Verification failed. Please try again.',
    'Xác minh không thành công. Vui lòng thử lại.',
  ],
  codeJustSent: [
    '验证码刚刚发送过，请稍候再试',
    '驗證碼剛剛已傳送，請稍候再試',
    'A code was sent a moment ago. Please wait before asking for another.',
    'Mã vừa được gửi. Vui lòng đợi trước khi yêu cầu mã khác.',
  ],
  codeMailSubject: [
    'Qivora 验证码',
    'Qivora 驗證碼',
    'Your Qivora code',
    'Mã xác minh Qivora của bạn',
  ],
  codeMessage: [
    'Qivora 验证码：{code}，10 分钟内有效。若非本人操作，请忽略。',
    'Qivora 驗證碼：{code}，10 分鐘內有效。若非本人操作，請忽略。',
    'Your Qivora code is {code}. It is valid for 10 minutes. If you did not ask for it, ignore this message.',
    'Mã Qivora của bạn là {code}, có hiệu lực trong 10 phút. Nếu bạn không yêu cầu, hãy bỏ qua tin nhắn này.',
  ],
  codeWrong: [
    '验证码错误或已过期',
    '驗證碼錯誤或已過期',
    'The code is wrong or has expired',
    'Mã không đúng hoặc đã hết hạn',
  ],
  collectionMissing: [
    '棋谱集不存在',
    '棋譜集不存在',
    'The collection doesn’t exist',
    'Bộ sưu tập không tồn tại',
  ],
  collectionTooDeep: [
    '棋谱集最多 {max} 层',
    '棋譜集最多 {max} 層',
    'Collections can’t be nested deeper than {max} levels',
    'Bộ sưu tập chỉ được lồng tối đa {max} cấp',
  ],
  confirmByOther: [
    '请用手机、邮箱或密码验证后再注销',
    '請用手機、電子郵件或密碼驗證後再刪除帳號',
    'Confirm the deletion with your phone, email or password',
    'Hãy xác nhận xóa bằng điện thoại, email hoặc mật khẩu',
  ],
  contentChanged: [
    '棋谱集内容已有变化，请重新确认后再删除',
    '棋譜集內容已有變更，請重新確認後再刪除',
    'The collection has changed. Look again at what would be deleted.',
    'Bộ sưu tập đã thay đổi. Hãy xem lại những gì sẽ bị xóa.',
  ],
  diskFull: [
    '服务器磁盘已满，暂时无法保存或删除',
    '伺服器磁碟已滿，暫時無法儲存或刪除',
    'The server’s disk is full. Nothing can be saved or deleted right now.',
    'Đĩa của máy chủ đã đầy. Hiện không thể lưu hay xóa gì.',
  ],
  feedbackInvalid: [
    '反馈内容不符合要求，请检查文字与图片',
    '意見內容不符合要求，請檢查文字與圖片',
    'The feedback can’t be accepted. Check its text and images.',
    'Không gửi được góp ý này. Hãy kiểm tra nội dung và ảnh.',
  ],
  fieldTooDeep: [
    '“{field}”的数据嵌套过深，无法保存',
    '「{field}」的資料巢狀過深，無法儲存',
    '“{field}” holds data that is nested too deeply',
    'Dữ liệu trong “{field}” lồng quá nhiều cấp',
  ],
  fieldTooLong: [
    '“{field}”过长，请缩短后再试',
    '「{field}」過長，請縮短後再試',
    '“{field}” is too long. Shorten it and try again.',
    '“{field}” quá dài. Hãy rút ngắn rồi thử lại.',
  ],
  imageInvalid: [
    '仅支持 2 MB 以内的 JPEG、PNG 或 WebP 图片',
    '僅支援 2 MB 以內的 JPEG、PNG 或 WebP 圖片',
    'Choose a JPEG, PNG or WebP image of up to 2 MB',
    'Hãy chọn ảnh JPEG, PNG hoặc WebP không quá 2 MB',
  ],
  listChanged: [
    '列表已有变化，请刷新后再调整顺序',
    '清單已有變更，請重新整理後再調整順序',
    'The list has changed. Refresh it before changing the order.',
    'Danh sách đã thay đổi. Hãy làm mới trước khi đổi thứ tự.',
  ],
  messageNotSent: [
    '验证码发送失败，请稍后再试',
    '驗證碼傳送失敗，請稍後再試',
    'The code could not be sent. Please try again later.',
    'Không gửi được mã. Vui lòng thử lại sau.',
  ],
  moveIntoSelf: [
    '不能移入自身或子棋谱集',
    '不能移入自己或子棋譜集',
    'A collection can’t be moved into itself or its subcollections',
    'Không thể chuyển bộ sưu tập vào chính nó hoặc vào bộ sưu tập con của nó',
  ],
  nicknameInvalid: [
    '昵称为 2-16 位中英文、数字或下划线',
    '暱稱需為 2-16 個字元，可用中英文、數字和底線',
    'Nicknames have 2-16 letters, digits or underscores',
    'Biệt danh gồm 2-16 chữ cái, chữ số hoặc dấu gạch dưới',
  ],
  noMailCodes: [
    '本站不向邮箱发送验证码，请使用手机号或密码',
    '本站不向電子郵件傳送驗證碼，請使用手機號碼或密碼',
    'This site sends no codes by email. Use a phone number or your password.',
    'Trang này không gửi mã qua email. Hãy dùng số điện thoại hoặc mật khẩu.',
  ],
  noPhoneCodes: [
    '本站不向手机发送验证码，请使用邮箱或密码',
    '本站不向手機傳送驗證碼，請使用電子郵件或密碼',
    'This site sends no codes to phones. Use an email address or your password.',
    'Trang này không gửi mã đến điện thoại. Hãy dùng email hoặc mật khẩu.',
  ],
  noRoom: [
    '服务器空间不足，暂时无法保存新内容，但仍可删除',
    '伺服器空間不足，暫時無法儲存新內容，但仍可刪除',
    'The server has no room for anything new right now. You can still delete.',
    'Máy chủ hiện không còn chỗ cho nội dung mới. Bạn vẫn có thể xóa.',
  ],
  oldPasswordMissing: [
    '请输入原密码',
    '請輸入原密碼',
    'Enter your current password',
    'Hãy nhập mật khẩu hiện tại',
  ],
  passwordSet: [
    '该账号已有密码，请在账号页修改',
    '該帳號已有密碼，請在帳號頁變更',
    'This account has a password. Change it on the account page.',
    'Tài khoản này đã có mật khẩu. Hãy đổi trong trang tài khoản.',
  ],
  passwordTooShort: [
    '密码至少 6 位',
    '密碼至少 6 個字元',
    'Password must be at least 6 characters',
    'Mật khẩu phải có ít nhất 6 ký tự',
  ],
  passwordWrong: ['密码错误', '密碼錯誤', 'Wrong password', 'Sai mật khẩu'],
  pictureTooSlow: [
    '识别这张图片耗时过长，请换一张图片',
    '辨識這張圖片耗時過長，請換一張圖片',
    'Reading this picture takes too long. Try another one.',
    'Đọc ảnh này mất quá nhiều thời gian. Hãy thử ảnh khác.',
  ],
  pictureUnreadable: [
    '无法读取这张图片，请换一张 JPG 图片',
    '無法讀取這張圖片，請換一張 JPG 圖片',
    'This picture can’t be read. Try a JPG.',
    'Không đọc được ảnh này. Hãy thử ảnh JPG.',
  ],
  recognitionBusy: [
    '识图的人太多，请稍后再试',
    '使用圖片辨識的人太多，請稍後再試',
    'Too many pictures are waiting. Please try again in a moment.',
    'Có quá nhiều ảnh đang chờ. Vui lòng thử lại sau giây lát.',
  ],
  recordChanged: [
    '棋谱已在别处修改，请另存为新棋谱，或重新打开',
    '棋譜已在別處修改，請另存為新棋譜，或重新開啟',
    'This game was changed elsewhere. Save it as a new game, or reopen it.',
    'Ván cờ đã được sửa ở nơi khác. Hãy lưu thành ván mới, hoặc mở lại.',
  ],
  recordMissing: [
    '棋谱不存在，可能已在别处删除',
    '棋譜不存在，可能已在別處刪除',
    'This game no longer exists. It may have been deleted elsewhere.',
    'Ván cờ không còn tồn tại. Có thể nó đã bị xóa ở nơi khác.',
  ],
  recordDeleted: [
    '已上传的棋谱已删除，请另存副本',
    '已上傳的棋譜已刪除，請另存副本',
    'The uploaded game was deleted. Save a copy instead.',
    'Ván cờ đã tải lên đã bị xóa. Hãy lưu thành bản sao.',
  ],
  signInWrong: [
    '账号或密码错误',
    '帳號或密碼錯誤',
    'Wrong account or password',
    'Sai tài khoản hoặc mật khẩu',
  ],
  tooLarge: [
    '内容太大，无法处理',
    '內容太大，無法處理',
    'This is too large to handle',
    'Nội dung quá lớn, không xử lý được',
  ],
  tooManyTries: [
    '尝试次数过多，请稍后再试',
    '嘗試次數過多，請稍後再試',
    'Too many tries. Please try again later.',
    'Bạn đã thử quá nhiều lần. Vui lòng thử lại sau.',
  ],
  wechatFailed: [
    '微信登录失败，请重试',
    '微信登入失敗，請重試',
    'WeChat sign-in failed. Please try again.',
    'Không đăng nhập được bằng WeChat. Vui lòng thử lại.',
  ],
  wechatOff: [
    '本站没有开通微信登录',
    '本站沒有開通微信登入',
    'This site doesn’t offer WeChat sign-in',
    'Trang này không có đăng nhập bằng WeChat',
  ],
} satisfies Record<string, Words>

/** Fields as the screens call them; the others go by their own names. */
const FIELD_NAMES: Readonly<Record<string, Words>> = {
  title: ['标题', '標題', 'Title', 'Tiêu đề'],
  red_player: ['红方', '紅方', 'Red', 'Đỏ'],
  black_player: ['黑方', '黑方', 'Black', 'Đen'],
  result: ['结果', '結果', 'Result', 'Kết quả'],
  tags: ['标签', '標籤', 'Tags', 'Nhãn'],
  description: ['简介', '簡介', 'Description', 'Mô tả'],
  search: ['搜索', '搜尋', 'Search', 'Tìm kiếm'],
  content: ['棋谱', '棋譜', 'Game', 'Ván cờ'],
}

/**
 * The keys of the table, so a new entry can be used in a `Refusal` at once and a misspelled key
 * fails the type check. This rests on `satisfies` above: it checks that each entry has four texts
 * yet keeps the literal keys, where an annotation as `Record<string, Words>` would widen this type
 * to `string`.
 */
export type Wording = keyof typeof WORDS

/**
 * Picks the text for the language, then fills each `{name}` in it from `values`. For
 * `fieldTooLong` with `{ field: 'title' }`, the English column gives “Title” is too long. Shorten
 * it and try again. A text without placeholders comes back unchanged, so `values` may be left out
 * for it.
 */
export function word(
  key: Wording,
  language: Language,
  values: Record<string, string> = {},
): string {
  // The language has to be one of the list: for another, `indexOf` gives -1, the lookup below
  // finds no text and `replace` throws. The same number serves `FIELD_NAMES`, whose texts stand in
  // the same order.
  const column = SUPPORTED_LANGUAGES.indexOf(language)
  // A function as the replacement puts a value in as it is, whereas in a replacement string a `$&`
  // or `$1` inside the value would be read as a pattern. Values are not searched again either, so
  // braces within one stay as they are. With `{ max: '5' }`, `collectionTooDeep` reads in English:
  // Collections can’t be nested deeper than 5 levels.
  return WORDS[key][column].replace(/\{(\w+)\}/g, (_, name: string) => {
    // A value that the caller left out becomes an empty text, so the message shows a gap and not
    // the word "undefined". Neither the type check nor an error points to it, so whoever adds a
    // placeholder to a text must also see to the calls that use its key.
    const value = values[name] ?? ''
    // The placeholder `field` holds the name of a request field, which users know by another word:
    // `red_player` becomes Red in the English column. A name without an entry, such as `ids`, is
    // shown as it came. Values of other placeholders skip the lookup, even if they happen to equal
    // a field name.
    return name === 'field' ? (FIELD_NAMES[value]?.[column] ?? value) : value
  })
}

/** The language that the application would choose for the same browser. */
export function languageOf(acceptLanguage = ''): Language {
  // Takes the first entry of the header and drops its weight: `zh-TW,zh;q=0.9,en;q=0.8` gives
  // `zh-TW`. Later entries are not looked at, even one with a higher weight. Without a header the
  // text is empty, and `split` still returns one empty piece, so `[0]` exists and `languageFor`
  // decides on the empty text.
  return languageFor(acceptLanguage.split(/[,;]/, 1)[0].trim())
}
