import 'vant/lib/index.css'
import './tokens.css'
import './parts.css'
import './forcedColors.css'
