const MAX_LENGTH = 120

/** The name of the graphics hardware, which tells devices apart that call themselves alike. */
export function webglRendererName(): string | null {
  try {
    const context = document.createElement('canvas').getContext('webgl')
    if (!context) return null
    const debug = context.getExtension('WEBGL_debug_renderer_info')
    const name: unknown = context.getParameter(debug?.UNMASKED_RENDERER_WEBGL ?? context.RENDERER)
    return typeof name === 'string' ? name.slice(0, MAX_LENGTH) : null
  } catch {
    return null
  }
}
