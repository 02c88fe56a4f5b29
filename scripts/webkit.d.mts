/**
 * Types the check in webkit.mjs, which is plain JavaScript.
 */
export function hasWebKit(): boolean
