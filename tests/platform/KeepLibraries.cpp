// The leak checker runs last and can only name libraries that are still loaded.
extern "C" int dlclose(void*) {
    return 0;
}
