import { legalText } from './legalText'

export const terms = {
  es: legalText(
    'Términos y condiciones',
    [
      'Qué es este servicio',
      'Esta plataforma pone en contacto a entrenadores y nutricionistas con sus clientes. Tu profesional prepara aquí tus entrenamientos, tu alimentación y tu seguimiento, y habla contigo.',
      'El profesional con el que te registras es quien te presta el servicio de entrenamiento o nutrición. La plataforma pone los medios técnicos.',
    ],
    [
      'Tu cuenta',
      'Para usar la plataforma necesitas una cuenta con un correo electrónico tuyo. Los datos que nos das tienen que ser ciertos y estar al día.',
      'Tu contraseña es personal: no la compartas. Si crees que alguien la conoce, cámbiala y avisa a tu profesional.',
    ],
    [
      'Tu salud',
      'Los entrenamientos y planes de alimentación no sustituyen el consejo de un médico. Responde con sinceridad al cuestionario de salud y consulta a tu médico antes de empezar si has contestado «sí» a alguna pregunta.',
      'Si notas dolor, mareo o cualquier molestia, para y busca ayuda.',
    ],
    [
      'Pagos, renovaciones y bajas',
      'El precio, la frecuencia y el periodo de prueba de cada plan se muestran antes de contratarlo. Los planes se renuevan solos hasta que los cancelas; al cancelar conservas lo que ya has pagado.',
      'Las devoluciones las decide tu profesional, sin perjuicio de los derechos que la ley te reconoce como consumidor.',
    ],
    [
      'Uso correcto',
      'Usa la plataforma para lo que está hecha y trata con respeto a los demás. No subas contenido que no sea tuyo o que haga daño a otras personas.',
      'Los ejercicios, vídeos, recetas y documentos que recibes son para tu uso personal.',
    ],
    [
      'Responsabilidad y cambios',
      'Trabajamos para que el servicio esté siempre disponible, pero puede haber interrupciones por mantenimiento o averías.',
      'Si estas condiciones cambian de forma importante, te avisaremos con tiempo para que decidas si quieres seguir.',
    ],
  ),
  en: legalText(
    'Terms and conditions',
    [
      'What this service is',
      'This platform brings trainers and nutrition coaches together with their clients. Here your professional prepares your workouts, your nutrition and your follow-up, and talks to you.',
      'The professional with whom you sign up provides the training or nutrition service. The platform provides the technical means.',
    ],
    [
      'Your account',
      'To use the platform you need an account with an email address of your own. What you tell us has to be true and up to date.',
      'Your password is personal: do not share it. If you think that somebody knows it, change it and tell your professional.',
    ],
    [
      'Your health',
      'Workouts and nutrition plans are no substitute for medical advice. Answer the health questions honestly, and see your doctor before you start if you have answered “yes” to any of them.',
      'If you feel pain, dizziness or any discomfort, stop and get help.',
    ],
    [
      'Payments, renewals and cancellation',
      'Price, frequency and trial period of each plan are shown before you buy it. Plans renew by themselves until you cancel them; when you cancel, you keep what you have paid for.',
      'Refunds are decided by your professional, without prejudice to your legal rights as a consumer.',
    ],
    [
      'Fair use',
      'Use the platform for what it is made for, and treat others with respect. Upload nothing that is not yours or that harms other people.',
      'The exercises, videos, recipes and documents that you receive are for your personal use.',
    ],
    [
      'Liability and changes',
      'We work to keep the service available at all times, but there may be interruptions for maintenance or failures.',
      'If these terms change in any important way, we will tell you in time to decide whether you want to stay.',
    ],
  ),
}
