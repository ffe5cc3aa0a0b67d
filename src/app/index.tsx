export { HomeScreen as default } from '@/ui/shell/home-screen'
