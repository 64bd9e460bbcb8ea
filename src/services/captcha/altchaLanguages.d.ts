// The package describes its other languages, but not these two.
declare module 'altcha/i18n/zh-cn'
declare module 'altcha/i18n/zh-tw'
