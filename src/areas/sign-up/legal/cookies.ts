import { legalText } from './legalText'

export const cookies = {
  es: legalText(
    'Política de cookies',
    [
      'Qué guardamos en tu dispositivo',
      'Para que la plataforma funcione guardamos en tu navegador tu sesión, tu idioma y lo que tienes a medias. Sin eso tendrías que entrar de nuevo en cada página.',
    ],
    [
      'Servicios de terceros',
      'En las páginas públicas de un profesional puede haber píxeles de publicidad suyos, que le dicen cuántas personas llegan desde sus anuncios. El proveedor de pagos usa sus propias cookies para evitar fraudes.',
    ],
    [
      'Cómo borrarlas',
      'Puedes borrar o bloquear lo que se guarda desde los ajustes de tu navegador. Si lo haces, tendrás que volver a entrar en tu cuenta.',
    ],
  ),
  en: legalText(
    'Cookie policy',
    [
      'What we keep on your device',
      'To make the platform work, we keep your sign-in, your language and what you have not finished in your browser. Without that you would have to sign in again on every page.',
    ],
    [
      'Services of others',
      'The public pages of a professional may hold advertising pixels of theirs, which tell them how many people come from their ads. The payment provider uses cookies of its own to prevent fraud.',
    ],
    [
      'How to delete them',
      'You can delete or block what is kept in the settings of your browser. If you do, you will have to sign in again.',
    ],
  ),
}
