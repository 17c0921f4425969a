import { legalText } from './legalText'

export const privacy = {
  es: legalText(
    'Política de privacidad',
    [
      'Quién trata tus datos',
      'Tu profesional decide para qué se usan tus datos y es el responsable de su tratamiento. La plataforma los guarda y los trata por encargo suyo.',
    ],
    [
      'Qué datos guardamos',
      'Los que nos das al registrarte: nombre, correo electrónico, fecha de nacimiento, sexo, peso, altura, objetivo y respuestas sobre tu salud.',
      'Los que surgen al usar la plataforma: entrenamientos, medidas, fotos, planes de alimentación, reservas, pagos y mensajes.',
      'Los datos de tu tarjeta los guarda el proveedor de pagos, nunca la plataforma.',
    ],
    [
      'Para qué los usamos',
      'Para que tu profesional pueda entrenarte y acompañarte, para cobrar lo que contratas y para avisarte de lo que te interesa. Los datos de salud solo se tratan con tu consentimiento, que puedes retirar cuando quieras.',
    ],
    [
      'Quién puede verlos',
      'Tu profesional y las personas de su equipo que te atienden. No vendemos tus datos. Solo los reciben las empresas que hacen falta para prestar el servicio, como el proveedor de pagos o el de correo.',
    ],
    ['Cuánto tiempo', 'Mientras seas cliente y, después, el tiempo que exige la ley. Luego se borran.'],
    [
      'Tus derechos',
      'Puedes pedir a tu profesional ver, corregir, borrar o llevarte tus datos, y oponerte a su uso. Si no estás conforme con la respuesta, puedes reclamar ante la autoridad de protección de datos.',
    ],
  ),
  en: legalText(
    'Privacy policy',
    [
      'Who handles your data',
      'Your professional decides what your data is used for, and is responsible for it. The platform keeps and processes it on their behalf.',
    ],
    [
      'What we keep',
      'What you tell us when you sign up: name, email, date of birth, gender, weight, height, goal and answers about your health.',
      'What comes up as you use the platform: workouts, measurements, photos, nutrition plans, bookings, payments and messages.',
      'Your card details are kept by the payment provider, never by the platform.',
    ],
    [
      'What we use it for',
      'So that your professional can train and support you, to charge what you buy, and to tell you what matters to you. Health data is processed only with your consent, which you can withdraw at any time.',
    ],
    [
      'Who can see it',
      'Your professional and the people of their team who look after you. We do not sell your data. Only the companies needed to provide the service receive it, such as the payment or the email provider.',
    ],
    [
      'For how long',
      'For as long as you are a client and, after that, for the time that the law requires. Then it is deleted.',
    ],
    [
      'Your rights',
      'You can ask your professional to see, correct, delete or take away your data, and object to its use. If you do not agree with the answer, you can complain to the data protection authority.',
    ],
  ),
}
