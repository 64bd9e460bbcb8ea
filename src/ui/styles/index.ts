import './controls'
import './tokens.css'
import './parts.css'
import './forcedColors.css'
