/** The part that makes the code, without those that draw it. */
declare module 'qrcode/lib/core/qrcode' {
  export { create } from 'qrcode';
}
